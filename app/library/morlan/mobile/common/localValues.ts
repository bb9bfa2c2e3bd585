import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { logFailure } from 'platform/log';

/** What a value can be. */
interface Kinds {
  text: string;
  flag: 'true' | 'false';
}

/**
 * Everything that the application keeps in local storage under a key of its own. The rest of what is there are the
 * records of each `KeyValueProxy`, the log's latest lines (`LogWriter`) and the device's id (`Device`).
 */
const VALUES = {
  /** The link that last set the server, to be used and to be compared with the next one. */
  urlscheme: 'text',
  urlschemeOld: 'text',
  serverhost: 'text',
  serverport: 'text',
  serverprotocol: 'text',
  /** What people call the server. */
  servername: 'text',
  /** Where the log is mailed to. */
  supportemail: 'text',
  /** "true" while the data of another server has still to be deleted. */
  newUrl: 'flag',

  /** The number of the message that was queued last. */
  commQueueSequence: 'text',
  /** "true" until a comparison with the server has brought all orders: in a new session, and after an error. */
  orderDownloadDue: 'flag',
  /** The version of the configuration that says which fields the orders on the device have. */
  orderVersion: 'text',
  /** The message whose refusal ended a session, by its id. */
  refusedMessage: 'text',
  /** The server's key of the timesheet that the crew member works on; empty for one that the server doesn't know yet. */
  workingTsId: 'text',
  /** The timesheets that have still to be read again, by the server's keys, and of each whether that brings saved hours. */
  unreadTimesheets: 'text',
  /** The sign-in fills in who signed in last. */
  remembermeflag: 'flag',

  /** A link by which another application fills in a form, until a signed-in user has it. */
  externalInterfaceURLScheme: 'text',
  /** The supervisor app asked for a sign-in. */
  supervisorLogon: 'flag',
  /** The supervisor app is taken to be running. */
  supervisorStarted: 'flag',

  'UserPreference.QuickNotes': 'flag',

  /** The versions of the pick lists and validation rules that were last downloaded. */
  PicklistVersion: 'text',
  ValidationVersion: 'text',
} as const satisfies Record<string, keyof Kinds>;

export type LocalKey = keyof typeof VALUES;
type LocalValue<K extends LocalKey> = Kinds[(typeof VALUES)[K]];

const TABLE = 'LocalValue';
const database = new LocalDatabase({ table: TABLE });
const source = { className: 'localValues' };

/**
 * The values of the device. They are read from the local storage, which a browser writes late. So each change also goes
 * into a table of the local database, together with all else that becomes due in this turn.
 */
export const localValues = {
  get: <K extends LocalKey>(key: K) => localStorage.getItem(key) as LocalValue<K> | null,
  set: <K extends LocalKey>(key: K, value: LocalValue<K>) => change(key, value),
  remove: (key: LocalKey) => change(key, null),
};

/** Puts the local storage right before a value is read or changed. The table takes over what it has no row for yet. */
export async function restoreLocalValues(): Promise<void> {
  try {
    const rows = await (await database.open()).getAll(TABLE);
    const stored = new Map<string, string | null>(rows.map(({ key, value }) => [key, value]));
    for (const key of Object.keys(VALUES) as LocalKey[]) {
      const value = stored.get(key);
      if (value === undefined) keep(key, localStorage.getItem(key));
      else put(key, value);
    }
  } catch (failure) {
    logFailure('restoreLocalValues', failure);
  }
}

function change(key: LocalKey, value: string | null): void {
  if (value === localStorage.getItem(key)) return;
  put(key, value);
  keep(key, value);
}

function put(key: LocalKey, value: string | null): void {
  if (value === null) localStorage.removeItem(key);
  else localStorage.setItem(key, value);
}

/** A value that was removed has a row, too: without one, that of the local storage would count. */
function keep(key: LocalKey, value: string | null): void {
  // It changes with each message, and turns that change the same row fail together.
  if (key === 'commQueueSequence') return;
  database.save(source, [{ key, take: () => ({ key, value }) }]);
}
