import type { Answer } from '../answer.ts';
import { resource } from '../resource.ts';

const page = (device: string, steps: string[]): Answer => ({
  status: 200,
  type: 'text/html; charset=utf-8',
  body: `<!doctype html>
<html lang="en">
  <meta name="viewport" content="width=device-width" />
  <title>Oxvale Trekwell help</title>
  <style>body { max-width: 40em; margin: auto; padding: 1em; font: 18px/1.5 system-ui, sans-serif }</style>
  <h1>Oxvale Trekwell on a ${device}</h1>
  <ol>${steps.map((step) => `<li>${step}</li>`).join('')}</ol>
  <p>Without a network you go on as usual: what you did is sent when it returns.</p>
</html>`,
});

/** What the menu of the phone opens. */
export const phoneHelp = resource({
  method: 'GET',
  path: '/ZVWeb/Help/Phone/ZVHE_Phone.htm',
  open: true,
  answer: () =>
    page('phone', [
      'Tap an order in the list to see what it is about.',
      'Hold the button at the bottom until it has filled, first when you leave, then when you arrive.',
      'Pull the list down to look for new orders.',
    ]),
});

/** What the menu of the tablet opens. */
export const tabletHelp = resource({
  method: 'GET',
  path: '/ZVWeb/Help/ZVHE.htm',
  open: true,
  answer: () =>
    page('tablet', [
      'Choose an order in the list at the left.',
      'The button at the top right leads the order through its steps.',
      'Pull the list down to look for new orders.',
    ]),
});
