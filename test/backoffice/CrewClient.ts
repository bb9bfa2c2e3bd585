import { settings } from '../../data/settings';

const { logonSignatureId: SignatureID } = settings;

/** What clients send with a photo of a form. */
export const uploadHeaders = (others: Record<string, string> = {}): Record<string, string> => ({
  'Content-Type': 'application/octet-stream; charset=UTF-8',
  FormID: 'form-1',
  Sequence: '1',
  Filename: 'pole.jpg',
  Description: '',
  'File-Length': '0',
  DisablePartialUpload: 'true',
  Timestamp: '20260301_08:00:00',
  ...others,
});

/** What the client of a crew member sends to the back office at an origin. */
export class CrewClient {
  readonly #origin: string;
  readonly #user: string;
  readonly headers: Record<string, string>;

  constructor(origin: string, user: string, password = user) {
    this.#origin = origin;
    this.#user = encodeURIComponent(user);
    this.headers = { Authorization: `Basic ${btoa(`${this.#user}:${encodeURIComponent(password)}`)}` };
  }

  request(method: string, path: string, body?: unknown): Promise<Response> {
    const request = { method, headers: this.headers, body: body && JSON.stringify(body) };
    return fetch(`${this.#origin}/ZVWeb/resources/${path}`, request as RequestInit);
  }

  async get(path: string): Promise<any> {
    return (await this.request('GET', path)).json();
  }

  put(path: string, body: unknown): Promise<Response> {
    return this.request('PUT', path, body);
  }

  /** Sends a message with the members that each one has, and others, at a place where the position isn't known. */
  send(path: string, action: string, members: object = {}): Promise<Response> {
    const SubmittedAt = `${new Date().toISOString().slice(0, 19)}Z`;
    return this.put(path, { [action]: { SubmittedAt, ...members } });
  }

  logOn(members: object = {}): Promise<Response> {
    return this.send(`v2/users/${this.#user}/state`, 'Logon', {
      DeviceType: 14,
      SoftwareVersion: '9.5.0.0',
      ConfigurationVersion: '0',
      DeviceName: 'device-1',
      DeviceToken: '',
      LogonID: this.#user,
      PlatformType: 0,
      SignatureID,
      ExtendedData: '',
      ...members,
    });
  }

  reconnect(): Promise<Response> {
    return this.send(`v2/users/${this.#user}/state`, 'Reconnect', { DeviceToken: '', SignatureID, ExtendedData: '' });
  }

  logOff(): Promise<Response> {
    return this.send(`users/${this.#user}/state`, 'Logoff', { ExtendedData: '' });
  }

  /** What opens the push socket. */
  async sessionKey(): Promise<string> {
    return (await (await this.logOn()).json()).SessionKey;
  }
}
