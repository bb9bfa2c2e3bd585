import { Observable } from 'framework/events/Observable';
import type { Button } from 'framework/ui/Button';
import type { Field } from 'framework/ui/Field';
import type { FormPanel } from 'framework/ui/FormPanel';
import type { Mark } from 'framework/ui/marking';

/** Shows on a form what its rules have found. Of several findings the first one stays: errors come before warnings. */
export abstract class ValidationBase extends Observable {
  setFieldError(field: Field, text: string, kind: Mark['kind']): void {
    field.mark ??= { kind, text };
  }

  /** For a button that opens a group: something in there has to be put right. */
  setButtonError(button: Button, text: string): void {
    button.mark ??= { kind: 'error', text };
  }

  clearFormErrors(form: FormPanel): void {
    form.clearMarks();
  }
}
