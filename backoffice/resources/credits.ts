import { page } from '../page.ts';
import { resource } from '../resource.ts';

/** What clients open for the credits of the server itself. */
export const credits = resource({
  method: 'GET',
  path: '/ZVWeb/Credits.html',
  open: true,
  answer: () =>
    page(
      'Credits of the server',
      `<p>The back office of Tarnbridge Electric contains the work of others:</p>
  <ul><li>ws, for the push sockets (MIT)</li><li>jpeg-js, for its photos (BSD-3-Clause)</li></ul>`,
    ),
});
