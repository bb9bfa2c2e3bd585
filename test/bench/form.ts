/*
 * Times a form of 500 fields built by the framework against the same elements made with bare DOM
 * calls. The framework's form comes first, and the one made by hand then borrows its input ids.
 * The pair of times counts only if both element trees turn out equal. The page root is made in the
 * first run and kept for later ones.
 */
import type { FormPanel } from 'framework/ui/FormPanel';
import type { ItemConfig } from 'framework/ui/factory';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';

const KINDS = ['textfield', 'numberfield', 'textareafield', 'checkboxfield', 'togglefield'] as const;

const FIELDS = Array.from({ length: 500 }, (_, n) => ({
  xtype: KINDS[n % KINDS.length]!,
  name: `Field${n}`,
  label: `Field number ${n}`,
}));

type FieldSettings = (typeof FIELDS)[number];

let root: Root | undefined;

/** Puts a form on the page, up to where the browser knows the place of each field. */
function time(build: () => HTMLElement): number {
  const start = performance.now();
  // Asking for the rectangle makes the browser finish style and layout at once, so both are in the
  // time, while painting isn't.
  build().getBoundingClientRect();
  return performance.now() - start;
}

function makeFormByHand(ids: string[]): HTMLElement {
  const form = document.createElement('form');
  form.noValidate = true;
  form.className = 'ui-container ui-flow';
  // Ids are matched by position, so they have to come in the order of `FIELDS`.
  for (const [index, settings] of FIELDS.entries()) form.append(makeFieldByHand(settings, ids[index]!));
  return form;
}

function makeFieldByHand({ xtype, name, label: text }: FieldSettings, id: string): HTMLElement {
  const field = document.createElement('div');
  const label = document.createElement('label');
  const input = document.createElement(xtype === 'textareafield' ? 'textarea' : 'input');
  field.className = 'ui-field';
  label.className = 'ui-label';
  label.htmlFor = id;
  label.textContent = text;
  input.className = 'ui-input';
  input.id = id;
  input.name = name;
  if (xtype === 'checkboxfield' || xtype === 'togglefield') {
    (input as HTMLInputElement).type = 'checkbox';
    field.className = xtype === 'togglefield' ? 'ui-field ui-label-left' : 'ui-field ui-label-right';
    if (xtype === 'togglefield') input.role = 'switch';
  } else {
    input.placeholder = ' ';
    if (xtype === 'numberfield') input.inputMode = 'decimal';
    if (xtype === 'textareafield') {
      field.className = 'ui-field ui-textarea';
      field.dataset.text = '';
    }
  }
  field.append(label, input);
  return field;
}

async function buildForm() {
  root ??= new Root();
  const page = root;
  let form!: FormPanel;
  let copy!: HTMLElement;
  const ours = time(() => {
    form = page.add({ xtype: 'formpanel', items: FIELDS as ItemConfig[] });
    return form.element;
  });
  // Off the page, the form neither takes part in the second layout nor has its ids there twice. It
  // isn't destroyed yet, because its ids and its element are still needed.
  page.remove(form);
  const ids = form.fields.map(({ input }) => input.id);
  const plain = time(() => {
    copy = makeFormByHand(ids);
    page.element.append(copy);
    return copy;
  });
  copy.remove();
  // Compares attributes, texts and the order of children, so a change in the framework's markup
  // has to be made in `makeFieldByHand` too. It comes after both timings and costs neither side
  // anything.
  const isFair = form.element.isEqualNode(copy);
  form.destroy();
  if (!isFair) throw new Error('The form made by hand is not the same as the other.');
  return { ours, plain };
}

export const formBenchmarks = [
  { name: 'a form of 500 fields built and laid out', limit: 1.25, runs: 200, warmUps: 20, run: buildForm },
];
