import { page } from '../page.ts';
import { resource } from '../resource.ts';

/** What the app finds out for a form, by the paths of its fields, and the address of the client that takes it. */
const FINDINGS: { [formName: string]: { address: string; data: object } } = {
  PoleCheck: { address: '/updateform', data: { 'Pole.Height': 12.5, 'Pole.Tag': 'TB-0118' } },
  Connection: { address: '/updateform', data: { MainFuse: 63 } },
  PartRequest: { address: '/hostrequest', data: { PartNumber: 'INS-33-P' } },
};

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

function linkBack(query: URLSearchParams): string {
  const formname = query.get('formname') ?? '';
  const findings = Object.hasOwn(FINDINGS, formname) && FINDINGS[formname];
  if (!findings) return '<p>It has nothing to find out here.</p>';
  const facts = { formname, formid: query.get('formid') ?? '', data: JSON.stringify(findings.data) };
  const parameters = Object.entries(facts).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  const rows = Object.entries(findings.data).map(([path, value]) => `<dt>${path}</dt><dd>${value}</dd>`);
  return `<h2>Found out</h2><dl>${rows.join('')}</dl>
  <a href="${escaped(`${findings.address}?${parameters.join('&')}`)}">Give this to the form</a>`;
}

const STYLE = `dl { display: grid; grid-template-columns: auto 1fr; gap: 0.25em 1em }
    dd { margin: 0; overflow-wrap: anywhere }
    a { display: inline-block; padding: 0.75em 1.25em; border-radius: 0.5em }
    a { background: #00558c; color: #fff; text-decoration: none }`;

/** Plays another app on the device of the crew. Forms open it, and it links back to them with values. */
export const otherApp = resource({
  method: 'GET',
  path: '/backoffice/app',
  open: true,
  answer({ query }) {
    const given = [...query].filter(([, value]) => value);
    return page(
      'Another app',
      `${linkBack(query)}
  <h2>What the client said</h2>
  <dl>${given.map(([name, value]) => `<dt>${escaped(name)}</dt><dd>${escaped(value)}</dd>`).join('')}</dl>`,
      STYLE,
    );
  },
});
