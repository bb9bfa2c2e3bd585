import { Container } from 'framework/ui/Container';
import { ChangePasswordPane } from './ChangePasswordPane';
import { LoginPane } from './LoginPane';
import { ServerInfoPane } from './ServerInfoPane';

declare module 'framework/ui/ids' {
  interface Ids {
    mainpane: Container;
  }
}

/** The tablet's main card container. Floating panels belong to it, and masks of work on orders lie over it. */
export class MainPane extends Container {
  constructor() {
    super({
      id: 'mainpane',
      layout: 'card',
      items: [new LoginPane(), new ChangePasswordPane(), new ServerInfoPane()],
    });
  }
}
