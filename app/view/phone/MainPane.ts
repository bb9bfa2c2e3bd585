import { Container } from 'framework/ui/Container';
import { ChangePasswordPane } from './ChangePasswordPane';
import { LoginPane } from './LoginPane';
import { ServerInfoPane } from './ServerInfoPane';

declare module 'framework/ui/ids' {
  interface Ids {
    mainpane: Container;
  }
}

/** Holds every full screen of the phone as a card; panels belong to it and lie over it. */
export class MainPane extends Container {
  constructor() {
    super({
      id: 'mainpane',
      layout: 'card',
      items: [new LoginPane(), new ChangePasswordPane(), new ServerInfoPane()],
    });
  }
}
