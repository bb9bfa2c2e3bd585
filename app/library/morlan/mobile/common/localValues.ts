type Flag = 'true' | 'false';

/**
 * Everything that the application keeps in local storage under a key of its own. The rest of what is there are the
 * records of each `KeyValueProxy`, the log's latest lines (`LogWriter`) and the device's id (`Device`).
 */
interface LocalValues {
  /** The link that last set the server, to be used and to be compared with the next one. */
  urlscheme: string;
  urlschemeOld: string;
  serverhost: string;
  serverport: string;
  serverprotocol: string;
  /** What people call the server. */
  servername: string;
  /** Where the log is mailed to. */
  supportemail: string;
  /** "true" while the data of another server has still to be deleted. */
  newUrl: Flag;

  /** The number of the message that was queued last. */
  commQueueSequence: string;
  /** "true" from a new sign-in until the device has had every order of the crew. */
  orderDownloadDue: Flag;
  /** The message whose refusal ended a session, by its id. */
  refusedMessage: string;
  /** The sign-in fills in who signed in last. */
  remembermeflag: Flag;

  /** A link by which another application fills in a form, until a signed-in user has it. */
  externalInterfaceURLScheme: string;
  /** The supervisor app asked for a sign-in. */
  supervisorLogon: Flag;
  /** The supervisor app is taken to be running. */
  supervisorStarted: Flag;

  'UserPreference.QuickNotes': Flag;

  /** The versions of the pick lists and validation rules that were last downloaded. */
  PicklistVersion: string;
  ValidationVersion: string;
  /** The device has the map provider's script. */
  MapScriptCached: Flag;
}

export type LocalKey = keyof LocalValues;

export const localValues = {
  get: <K extends LocalKey>(key: K) => localStorage.getItem(key) as LocalValues[K] | null,
  set: <K extends LocalKey>(key: K, value: LocalValues[K]) => localStorage.setItem(key, value),
  remove: (key: LocalKey) => localStorage.removeItem(key),
};
