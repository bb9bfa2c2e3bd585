import { Container } from 'framework/ui/Container';
import { LoginPane } from './LoginPane';

declare module 'framework/ui/ids' {
  interface Ids {
    mainpane: Container;
  }
}

/** Holds every full screen of the phone as a card; panels belong to it and lie over it. */
export class MainPane extends Container {
  constructor() {
    super({ id: 'mainpane', layout: 'card', items: [new LoginPane()] });
  }
}
