import { text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import type { TextAreaField } from 'framework/ui/TextAreaField';

declare module 'framework/ui/ids' {
  interface Ids {
    issuenotestab: IssueNotesTab;
    issuenotesfield: TextAreaField;
  }
}

/** What the crew has noted of an activity, to be read beside its forms. */
export class IssueNotesTab extends Container {
  constructor() {
    super({
      itemId: 'issuenotestab',
      scrollable: 'vertical',
      padding: 'var(--space-4)',
      tab: { text: text('TempNotes') },
      items: [{ xtype: 'textareafield', itemId: 'issuenotesfield', label: text('TempNotesLabel'), readOnly: true }],
    });
  }
}
