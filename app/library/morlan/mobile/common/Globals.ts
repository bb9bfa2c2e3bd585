import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import { settings } from 'data/settings';
import type { PushFacility } from 'platform/Push';
import { DB_VERSION, PERSISTENT_TABLES } from './PersistentTables';

/** Constants and a few settings that the whole client shares. */
export const Globals = {
  /** Full address of the data folder; the folders below are joined to it. Empty until the device is ready. */
  APPDATA_PATH: '',
  APPDATA_PATH_PICKLIST: 'Picklist',
  APPDATA_PATH_VALIDATION: 'Validation',
  APPDATA_PATH_MAPCACHE: 'MapCache',
  APPDATA_PATH_MAPTILES: 'offlineTiles',
  APPDATA_PATH_DOWNLOAD_ATTACHMENT: 'DownloadAttachment',
  APPDATA_PATH_UPLOAD_ATTACHMENT: 'UploadAttachment',
  APPDATA_PATH_TEMP: 'Temp',

  STORAGE_KEY_PICKLIST_VERSION: 'PicklistVersion' as const,
  STORAGE_KEY_VALIDATION_VERSION: 'ValidationVersion' as const,

  LOGON_SIGNATURE_ID: settings.logonSignatureId,

  httpStatus: {
    OK: 200,
    NO_CONTENT: 204,
    BAD_REQUEST: 400,
    UNAUTHORIZED: 401,
    FORBIDDEN: 403,
    NOT_FOUND: 404,
    UNACCEPTABLE: 406,
    REQUEST_TIMEOUT: 408,
    CONFLICT: 409,
    TOO_MANY_REQUESTS: 429,
    SERVICE_UNAVAILABLE: 503,
    INTERNAL_ERROR: 500,
    NOT_IMPLEMENTED: 501,
    BAD_GATEWAY: 502,
    GATEWAY_TIMEOUT: 504,
    NETWORK_AUTHENTICATION_REQUIRED: 511,
  },

  ATTACHMENT_LIST_TYPE: { UPLOAD: 'upload', DOWNLOAD: 'download' },

  ACTIVITY_REVIEW_STATE,

  /** Times are in milliseconds. */
  systemParameters: {
    MAX_ACTIVITIES_PER_REQUEST: 30,
    MAX_DATES_BAR_PROGRESSION_CHART: 5,
    MAX_ATTACHED_PICTURES_PER_UPDATE: 10,
    TASK_REFRESH_TIMEOUT: 90_000,
    ATTACHMENT_DOWNLOAD_TIMEOUT: 30_000,
  },

  /** Absent until the screen profile has started it. */
  pushNotification: undefined as PushFacility | undefined,

  Internal: {
    DB_VERSION,
    MAP_PROVIDER_KEY: settings.mapProviderKey,
    MARK_ACTIVITY_AS_GOOD_UPDATE_FORM: 'MobileActivityCheckUpdate_sr',
    /** Metres: a form asks before it takes a position less accurate than this. */
    GPS_ACCURACY_THRESHOLD: 10,
    ISSUE_NOTES_SHORTFORM_MAXCHARS: 200,
    SEARCH_SUMMARY_RESULT_SIZE: 20,
    SELF_DISPATCH_LIST_MAX_THRESHOLD_SIZE: 200,
    /** How long a button that starts a search on the server rests after use. */
    SPAMMING_PREVENTION_COUNTDOWN_IN_MSECS: 15_000,
    PERSISTENT_TABLES,
    DEFAULT_SUPPORT_EMAIL: settings.supportEmail,
  },

  /** Settings of the background location service, by the names that it takes. */
  POSITION_CONFIG: {
    minimumActivityRecognitionConfidence: 50,
    distancefilter: 0,
    stopOnTerminate: false,
    startOnBoot: true,
    heartbeatInterval: 60,
    preventSuspend: true,
    foregroundService: true,
    enableHeadless: true,
    forceReloadOnBoot: true,
  },
};
