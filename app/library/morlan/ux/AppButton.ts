import { Button, type ButtonConfig } from 'framework/ui/Button';

export interface AppButtonConfig extends ButtonConfig {
  /** What links to the application begin with. */
  urlScheme?: string;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    appbutton: typeof AppButton;
  }
}

/** Opens another application, which is told what form it is opened from. */
export class AppButton extends Button {
  static override readonly xtype: string = 'appbutton';

  readonly urlScheme: string;

  constructor(config: AppButtonConfig = {}) {
    super(config);
    this.urlScheme = config.urlScheme ?? '';
  }
}
