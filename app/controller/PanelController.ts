/*
 * Carries the shared life of a panel: init ties the buttons to submit and close, showPanel makes
 * the panel once and shows it, and close hides it. Subclasses supply the references, the panel and
 * what submitting means.
 */
import { Controller, type Reference } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';
import type { Panel } from 'framework/ui/Panel';

/** Asks the crew for something in a panel, which is made when it is first needed. */
export abstract class PanelController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected abstract readonly panel: Reference<Panel>;
  protected abstract readonly submitButton: Reference<Button>;
  protected abstract readonly cancelButton: Reference<Button> | undefined;

  override init(): void {
    this.control(this.submitButton, 'tap', () => this.submit());
    if (this.cancelButton) this.control(this.cancelButton, 'tap', () => this.close());
  }

  showPanel(): void {
    (this.panel() ?? this.mainPane()!.add(this.createPanel())).show();
  }

  get isOpen(): boolean {
    // A panel that was never made gives undefined here, which counts as not open.
    return this.panel()?.hidden === false;
  }

  protected abstract createPanel(): Panel;

  protected abstract submit(): unknown;

  protected close(): void {
    // The panel is only hidden, so the next showPanel finds the same one.
    this.panel()!.hide();
  }
}
