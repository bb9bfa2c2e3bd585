import { createHmac } from 'node:crypto';

/**
 * What a crew member's clients open their push socket with. It follows from the password that the deployment began
 * with, so it outlives the server's restart and a change of the password, and nobody else can work it out.
 */
export const sessionKeyOf = ({ logonID, password }: { logonID: string; password: string }): string =>
  createHmac('sha256', password).update(`session of ${logonID}`).digest('base64url');
