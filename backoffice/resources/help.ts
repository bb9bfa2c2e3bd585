/*
 * Builds two short help pages, one for phones and one for tablets, neither of which needs a
 * credential. Each passes its steps to one helper, which numbers them and adds the closing words
 * about work without a network.
 */
import { page } from '../page.ts';
import { resource } from '../resource.ts';

/**
 * The steps go into the markup as they stand, so a `<` or `&` in them must be written as an
 * entity.
 */
const help = (device: string, steps: string[]) =>
  page(
    `Oxvale Trekwell on a ${device}`,
    `<ol>${steps.map((step) => `<li>${step}</li>`).join('')}</ol>
  <p>Without a network you go on as usual: what you did is sent when it returns.</p>`,
  );

/** What the menu of the phone opens. */
export const phoneHelp = resource({
  method: 'GET',
  path: '/ZVWeb/Help/Phone/ZVHE_Phone.htm',
  open: true,
  answer: () =>
    help('phone', [
      'Tap an order in the list to see what it is about.',
      'Hold the button at the bottom until it has filled, first when you leave, then when you arrive.',
      'Tap Refresh at the top to look for new orders.',
    ]),
});

/** What the menu of the tablet opens. */
export const tabletHelp = resource({
  method: 'GET',
  path: '/ZVWeb/Help/ZVHE.htm',
  open: true,
  answer: () =>
    help('tablet', [
      'Choose an order in the list at the left.',
      'The button at the top right leads the order through its steps.',
      'Pull the list down to look for new orders.',
    ]),
});
