/*
 * Publishes the platform facilities on window, where a page outside the frame reaches them.
 */
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';
import { files } from 'platform/Files';
import { network } from 'platform/Network';

export const client = { otherApps, device, files, network };

Object.assign(window, { client });
