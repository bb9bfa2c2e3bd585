import { html, type Markup } from 'framework/ui/markup';

/** What may be shown of an attribution from outside: its text, and its links by https. They leave the client open. */
export function cleanAttribution(attribution: string): Markup {
  return clean(new DOMParser().parseFromString(attribution, 'text/html').body);
}

function clean(node: Node): Markup {
  if (node instanceof Text) return html`${node.data}`;
  const content = html`${[...node.childNodes].map(clean)}`;
  const isLink = node instanceof HTMLAnchorElement && node.protocol === 'https:';
  return isLink ? html`<a href="${node.href}" target="_blank" rel="noopener">${content}</a>` : content;
}
