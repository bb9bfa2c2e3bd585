import { settings } from '../../data/settings.ts';
import { done, json, Refusal } from '../answer.ts';
import { anything, check, only, text, whole } from '../check.ts';
import type { Configuration } from '../deployment/Configuration.ts';
import { message } from '../message.ts';
import { resource } from '../resource.ts';
import { readSection } from '../section.ts';

const signOnPath = '/ZVWeb/resources/v2/users/:user/state';
const clientVersion = check<string>('9.5.0.0', (value) => value === '9.5.0.0');
const signature = check<string>('that of this deployment', (value) => value === settings.logonSignatureId);

/** Where clients open the push socket: at the server they have reached, through whatever stands before it. */
export function pushPort(host = ''): number {
  const [, port] = /:(\d+)$/.exec(host) ?? [];
  return Number(port ?? (host === 'localhost' ? 80 : 443));
}

/** Checks what came of the form with which a day begins or ends. Gives whether there was one. */
function checkForm(configuration: Configuration, name: 'LogOn' | 'LogOff', extendedData: unknown): boolean {
  if (extendedData === '') return false;
  const record = `${name}Record`;
  const { [record]: section } = only({ [record]: anything })(extendedData, '"ExtendedData"');
  readSection(configuration, `${name}Model`, `${name}.${name}Data.${name}Data.${record}`, section);
  return section !== undefined;
}

/** Begins a session, and tells the client how this crew member works. */
export const logOn = resource({
  method: 'PUT',
  path: signOnPath,
  body: message('Logon', {
    DeviceType: whole(14, 14),
    SoftwareVersion: clientVersion,
    ConfigurationVersion: text,
    DeviceName: text,
    DeviceToken: text,
    LogonID: text,
    PlatformType: whole(0, 4),
    SignatureID: signature,
    ExtendedData: anything,
  }),
  answer({ deployment: { configuration }, member, headers, body: { ExtendedData } }) {
    const { formPanel } = configuration.valueOf('LogOn') as { formPanel?: unknown };
    if (!checkForm(configuration, 'LogOn', ExtendedData) && formPanel) {
      throw new Refusal(400, 'The form for the start of the day is missing.');
    }
    member.unavailable = undefined;
    return json({ SessionKey: member.sessionKey, PushPort: pushPort(headers.host), ...member.settings });
  },
});

/** Goes on with a session that the client has kept. */
export const reconnect = resource({
  method: 'PUT',
  path: signOnPath,
  body: message('Reconnect', { DeviceToken: text, SignatureID: signature, ExtendedData: anything }),
  answer: () => done,
});

export const logOff = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/users/:user/state',
  body: message('Logoff', { ExtendedData: anything }),
  answer({ deployment: { configuration }, body: { ExtendedData } }) {
    checkForm(configuration, 'LogOff', ExtendedData);
    return done;
  },
});
