import type { Answer } from './answer.ts';

/** A page for people. Title and style rules are text, the content is markup. */
export const page = (title: string, content: string, style = ''): Answer => ({
  status: 200,
  type: 'text/html; charset=utf-8',
  body: `<!doctype html>
<html lang="en">
  <meta name="viewport" content="width=device-width" />
  <title>${title}</title>
  <style>
    body { max-width: 40em; margin: auto; padding: 1em; font: 18px/1.5 system-ui, sans-serif }
    ${style}
  </style>
  <h1>${title}</h1>
  ${content}
</html>`,
});
