import { strToU8, zipSync } from 'fflate';
import { resource } from '../resource.ts';

/** The rules of all forms, whatever the client has already: a package with a script for each record that has any. */
export const validation = resource({
  method: 'GET',
  path: '/ZVWeb/resources/config/validation',
  answer({ deployment }) {
    const scripts = Array.from(deployment.rules, ([recordName, script]) => [`${recordName}.js`, strToU8(script)]);
    return { status: 200, type: 'application/zip', body: Buffer.from(zipSync(Object.fromEntries(scripts))) };
  },
});
