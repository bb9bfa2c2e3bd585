import { Button } from 'framework/ui/Button';
import { formOf } from 'framework/ui/Field';
import { idOf } from 'framework/ui/idOf';
import { TextField, type TextFieldConfig } from 'framework/ui/TextField';
import './CapturedField.css';

/** A text that the device can find out: an icon in the field starts that. */
export abstract class CapturedField extends TextField {
  #awaited: object | undefined;

  constructor(config: TextFieldConfig, iconCls: string, iconLabel: string) {
    super(config);
    const icon = this.own(new Button({ ui: 'plain', cls: 'm-field-icon', iconCls, label: iconLabel }));
    if (this.labelElement) icon.element.setAttribute('aria-describedby', idOf(this.labelElement));
    icon.on('tap', (_, tap) => {
      tap.stop();
      // What rules make of an edit may change this field, and would then end the wait.
      formOf(this)?.settle();
      return this.capture();
    });
  }

  protected abstract capture(): unknown;

  protected get isWaiting(): boolean {
    return !!this.#awaited;
  }

  /** Begins to wait for an answer. The result tells whether the field still does when the answer comes. */
  protected wait(): () => boolean {
    const awaited = {};
    this.#awaited = awaited;
    return () => this.#awaited === awaited && !this.isDestroyed;
  }

  /** What is being found out is meant for the value and the record that were there when it began. */
  override setSilently(value: unknown): void {
    this.#awaited = undefined;
    super.setSilently(value);
  }
}
