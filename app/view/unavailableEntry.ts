/*
 * Describes the entry panel for unavailability as data: a title, the ids for its cancel and submit
 * buttons, and an empty card container to receive the form. Each call returns a new configuration
 * with the same ids.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { Panel } from 'framework/ui/Panel';
import type { EntryPanelConfig } from './orderEntries';

declare module 'framework/ui/ids' {
  interface Ids {
    unavailablepane: Panel;
    unavailableFormContainer: Container;
    btnunavcancel: Button;
    btnunavsend: Button;
  }
}

/** Why the crew can't work. */
export const unavailableEntry = (): EntryPanelConfig => ({
  id: 'unavailablepane',
  title: text('Unavailable'),
  cancelId: 'btnunavcancel',
  submitId: 'btnunavsend',
  entry: { xtype: 'container', id: 'unavailableFormContainer', layout: 'card' },
});
