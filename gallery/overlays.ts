/*
 * Builds a page of buttons that open panels, message boxes and masks. The panels are part of the
 * page from the start, and the buttons find them by id when tapped. The masks lie over a scrolling
 * list, or over the whole screen, and go away by themselves. Two components are made as objects
 * instead of configurations, because handlers have to refer to them.
 */
import { create, type Item } from 'framework/ui/factory';
import { askYesNo, showAlert, showMessage } from 'framework/ui/MessageBox';
import { hideMask, type MaskConfig, type Masked, showMask } from 'framework/ui/masks';
import type { Panel, PanelConfig } from 'framework/ui/Panel';
import { findById } from 'framework/ui/registry';
import { button, row } from './parts';
import type { Section } from './section';

/**
 * The given settings come after modal and before items, so a caller can change modal but not the
 * title, the text or the Close button. That button looks the panel up at the tap, as only a
 * configuration exists here yet.
 */
function panel(id: string, title: string, config: PanelConfig): Item {
  return {
    xtype: 'panel',
    id,
    modal: true,
    ...config,
    items: [
      { xtype: 'label', docked: 'top', cls: 'gallery-title', text: title },
      { xtype: 'label', padding: 16, text: 'What lies behind takes no taps and no keys.' },
      {
        xtype: 'container',
        docked: 'bottom',
        padding: 12,
        layout: 'hbox',
        pack: 'center',
        items: [button('Close', () => findById(id)!.hide())],
      },
    ],
  };
}

/**
 * Returns a handler instead of showing anything at once. When the buttons are made, the panels
 * don't exist yet, so the search has to wait for the tap.
 */
const show = (id: string) => () => findById(id)!.show();

/**
 * A setting that isn't named is left to showMask, so 'Usual text' shows what it does without any.
 */
const MASKS: [title: string, mask: MaskConfig][] = [
  ['Usual text', {}],
  ['Own text', { text: 'Signing in...' }],
  ['Spinner alone', { text: '' }],
  ['Undimmed', { text: '', dim: false }],
  ['Dimming', { spinner: false }],
  ['Invisible', { spinner: false, dim: false }],
];

function maskForAWhile(masked: Masked, mask: MaskConfig): void {
  showMask(masked, mask);
  // The third argument is handed on to hideMask, so after two seconds the mask goes from the same
  // target that it was put on.
  setTimeout(hideMask, 2000, masked);
}

export const overlays: Section = {
  name: 'overlays',
  title: 'Overlays',
  items: () => {
    // showBeside needs the button itself to place the menu, so it is created here and then put
    // into the row.
    const menuButton = create({ xtype: 'button', text: 'Beside this' });
    menuButton.on('tap', () => (findById('gallery-menu') as Panel).showBeside(menuButton, 'top left', 'bottom left'));
    // This has to be the component on the page, since the mask buttons pass it on as their target.
    const list = create({
      xtype: 'container',
      cls: 'gallery-box',
      height: 220,
      scrollable: 'vertical',
      items: Array.from({ length: 12 }, (_, index) => ({ xtype: 'button' as const, text: `Order ${index + 1}` })),
    });
    return [
      row(
        menuButton,
        button('Modal panel', show('gallery-modal')),
        button('Menu from the left', show('gallery-slide')),
        button('Entry from below', show('gallery-entry')),
      ),
      row(
        button('Alert', () => void showAlert('Error', 'Cannot contact server.<br>Please check your connection.')),
        button('Question', () => void askYesNo('Confirm send log', 'Start to send log?')),
        button('Own texts', () => {
          // Two of the three buttons get texts of their own here; 'cancel' gets none. Nothing on
          // this page acts on the answer.
          showMessage({
            title: 'Timesheet',
            text: 'Save the entry before you leave?',
            buttons: ['yes', 'no', 'cancel'],
            buttonTexts: { yes: 'Save', no: 'Discard' },
          });
        }),
      ),
      row(...MASKS.map(([title, mask]) => button(title, () => maskForAWhile(list, mask)))),
      row(button('Whole screen', () => maskForAWhile('screen', { text: 'Loading order 3 of 12' }))),
      list,
      panel('gallery-menu', 'Menu', { width: 246, hideOnMaskTap: true }),
      panel('gallery-modal', 'Notes', { width: '70%', height: '70%' }),
      panel('gallery-slide', 'Menu', { slide: 'left', left: 0, top: 0, bottom: 0, width: '90%', hideOnMaskTap: true }),
      panel('gallery-entry', 'Unavailable', { slide: 'bottom', left: 0, right: 0, top: 0, bottom: 0 }),
    ];
  },
};
