import type { Order } from 'Mobile/model/TaskDetailModel';
import { InputForm } from 'Morlan/ux/InputForm';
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

/** A form, and the order or activity that it reports on. */
export interface UpdateContext {
  readonly record: Order;
  readonly formName: string;
}

/** Where update forms are filled in, one at a time. Phone and tablet each put their buttons around it. */
export class TaskUpdatePane extends Container {
  static override readonly xtype: string = 'taskUpdatePane';

  /** What shows, or is on its way. */
  context: UpdateContext | undefined;
  /** The form has come, and wasn't sent since. */
  isReady = false;

  get form(): InputForm | undefined {
    return this.activeItem instanceof InputForm ? this.activeItem : undefined;
  }

  /** It is seen once no other screen lies over it. */
  get isInFront(): boolean {
    return !!this.parent && !this.parent.holdsBack(this);
  }

  /** Is this what the pane is about? */
  shows({ OrderNumber, ActivityNumber }: { OrderNumber: string | null; ActivityNumber: string | null }): boolean {
    const { data } = this.context?.record ?? {};
    return data?.OrderNumber === OrderNumber && data?.ActivityNumber === ActivityNumber;
  }
}
