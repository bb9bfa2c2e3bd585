import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import './TaskUpdatePane.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    taskUpdatePane: typeof TaskUpdatePane;
  }
}

declare module 'framework/ui/ids' {
  interface Ids {
    btnrefresh: Button;
  }
}

/** Where update forms are filled in, one at a time. Phone and tablet each put their buttons around it. */
export class TaskUpdatePane extends Container {
  static override readonly xtype: string = 'taskUpdatePane';

  /** It is seen once no other screen lies over it. */
  get isInFront(): boolean {
    return !!this.parent && !this.parent.holdsBack(this);
  }
}
