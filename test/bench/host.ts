/*
 * Times how long a selector with 5000 orders takes to open its picker, against drawing a button
 * for each option by hand. Configuration, order store and selector are prepared once, and later
 * runs share the promise of that. A run opens the picker, checks it and hides it again before the
 * plain list is drawn.
 */
import { getStore } from 'Mobile/store/getStore';
import { HostSelector, topicOf } from 'Mobile/view/tablet/HostSelector';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { findById } from 'framework/ui/registry';
import { configure, downloadConfiguration } from '../configuration/sample';

const COUNT = 5000;

let selector: Promise<HostSelector> | undefined;

async function prepare(): Promise<HostSelector> {
  configure(await downloadConfiguration());
  loadLocalizedStrings();
  loadConfigs();
  getStore('TaskDetailStore').add(Array.from({ length: COUNT }, (_, index) => ({ OrderNumber: String(index) })));
  const field = new Root().add(new HostSelector());
  field.value = topicOf('REQUEST').value;
  return field;
}

/** The time until the options can be seen, and until a list has all of them, laid out. */
async function openOptions() {
  selector ??= prepare();
  const field = await selector;
  const start = performance.now();
  field.showPicker();
  const panel = findById('hostleftpaneselector_overlay')!;
  panel.element.getBoundingClientRect();
  const ours = performance.now() - start;
  // Without this check a panel that opened empty would count as a very fast one. It stands after
  // the clock is read, so the search isn't timed.
  if (!panel.element.querySelector('[role=option]')) throw new Error('There are no options');
  panel.hide();
  // Read before the second clock starts, so that the plain side doesn't pay for getting the
  // options.
  const { options } = field;
  const startByHand = performance.now();
  const list = document.createElement('div');
  for (const { orderNumber } of options) {
    const option = document.createElement('button');
    option.role = 'option';
    option.textContent = orderNumber;
    list.append(option);
  }
  document.body.append(list);
  list.getBoundingClientRect();
  const plain = performance.now() - startByHand;
  list.remove();
  return { ours, plain };
}

export const hostBenchmarks = [
  { name: `the host selector opened with ${COUNT} orders, against drawing all options`, limit: 0.2, run: openOptions },
];
