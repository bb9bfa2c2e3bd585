import { Refusal } from './answer.ts';
import type { CrewMember, Deployment } from './deployment/Deployment.ts';

export interface Credential {
  user: string;
  password: string;
}

/** Decodes percent-encoded text; none when it is malformed. */
export function decode(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}

/** What the header says. User and password are percent-encoded, each on its own, so only one colon is left. */
export function credentialOf(authorization = ''): Credential | undefined {
  const [, encoded = ''] = /^Basic (\S+)$/i.exec(authorization) ?? [];
  const [, user = '', password = ''] = /^([^:]+):([^:]+)$/.exec(Buffer.from(encoded, 'base64').toString()) ?? [];
  return user ? { user: decode(user) ?? '', password: decode(password) ?? '' } : undefined;
}

/** By this reason clients know that the crew member has to choose a new password. */
const PASSWORD_EXPIRED = 1;

/** Whose credential it is. */
export function signIn(deployment: Deployment, credential?: Credential): CrewMember {
  const member = credential?.user && deployment.identify(credential.user, 'password', credential.password);
  if (!member) throw new Refusal(401, 'The user name or the password is wrong.');
  if (member.isPasswordExpired) throw new Refusal(401, 'The password has expired.', PASSWORD_EXPIRED);
  return member;
}
