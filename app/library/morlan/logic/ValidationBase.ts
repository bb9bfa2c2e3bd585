import { text } from 'Morlan/mobile/common/Localization';
import { Observable } from 'framework/events/Observable';
import type { Button } from 'framework/ui/Button';
import type { Field } from 'framework/ui/Field';
import type { FormPanel } from 'framework/ui/FormPanel';
import type { Mark } from 'framework/ui/marking';

/** What is the matter with a field, or with something in the group that it holds. */
export interface FieldError {
  name: string;
  message: string;
  kind: Mark['kind'];
  isInGroup: boolean;
}

/** Shows on a form what its rules have found. Of several findings the first one counts: errors come before warnings. */
export abstract class ValidationBase extends Observable {
  /** Marks these fields, and the buttons that open these groups, and no others. */
  setFormErrors(form: FormPanel, errors: Iterable<FieldError>): void {
    const marks = new Map<string, Mark>();
    for (const { name, message, kind, isInGroup } of errors) {
      if (marks.has(name)) continue;
      marks.set(name, isInGroup ? { kind: 'error', text: text('InvalidGroupData') } : { kind, text: message });
    }
    // All are looked up before the first is marked: each mark makes the browser forget where fields are.
    const marked = new Map<Field | Button, Mark>();
    for (const [name, mark] of marks) {
      const item = this.markedFor(form, name);
      if (item) marked.set(item, mark);
    }
    form.setMarks(marked);
  }

  /** What the form marks for a field: the field, or the button that opens its group. */
  protected markedFor(form: FormPanel, name: string): Field | Button | undefined {
    return form.field(name) ?? form.down(`button[name=${name}]`);
  }
}
