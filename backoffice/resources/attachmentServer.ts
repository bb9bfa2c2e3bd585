import { resource } from '../resource.ts';

/** Tells clients that the attachment server is up. */
export const attachmentServer = resource({
  method: 'GET',
  path: '/Vuv/index.html',
  open: true,
  answer: () => ({
    status: 200,
    type: 'text/html; charset=utf-8',
    body: '<!doctype html><html lang="en"><title>Attachment server</title><p>The attachment server is ready.</p></html>',
  }),
});
