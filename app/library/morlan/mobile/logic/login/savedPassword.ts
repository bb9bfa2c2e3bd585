import { isResumeLoginEnabled } from 'Morlan/mobile/common/config/access';
import { cbc } from '@noble/ciphers/aes.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { settings } from 'data/settings';
import { logFailure } from 'platform/log';

/**
 * What the device keeps of a password. One that is only compared can't be read again; it has to be readable where the
 * deployment lets the crew go on without typing it. Empty when that fails.
 */
export function encryptPassword(password: string): string {
  try {
    const bytes = utf8ToBytes(password);
    return isResumeLoginEnabled() ? toBase64(cipher().encrypt(bytes)) : bytesToHex(sha256(bytes));
  } catch (failure) {
    logFailure('Error encrypting password', failure);
    return '';
  }
}

/** The password itself, or nothing when what was kept can't be read. */
export function decryptPassword(kept: string): string | undefined {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(cipher().decrypt(fromBase64(kept)));
  } catch (failure) {
    logFailure('Error decrypting password', failure);
    return undefined;
  }
}

const cipher = () => cbc(fromBase64(settings.encryptKey), fromBase64(settings.encryptIV));
const toBase64 = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes));
const fromBase64 = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
