import { Button, type ButtonConfig } from './Button';
import type { Component } from './Component';
import { Container, type ContainerConfig, type ContainerEvents } from './Container';
import type { FormPanel } from './FormPanel';
import { type ComponentOf, create, type Description, type Item, type Xtype } from './factory';
import { focusInside } from './focus';
import type { Markup } from './markup';
import { TitleBar } from './TitleBar';

export interface NavigationViewConfig extends Omit<ContainerConfig, 'layout' | 'items'> {
  /** The look of the button that leads back, and what a screen reader says of it. */
  backButton?: ButtonConfig;
}

export type NavigationViewEvents<Self> = ContainerEvents<Self> & {
  push: [navigation: Self, view: Component];
  /** The view has been destroyed. */
  pop: [navigation: Self, view: Component];
};

declare module 'framework/ui/factory' {
  interface ItemTypes {
    navigationview: typeof NavigationView;
  }
}

/** A stack of views. The topmost shows, under a bar with its title and a button that leads back to the one below. */
export class NavigationView extends Container {
  declare readonly events: NavigationViewEvents<this>;
  static override readonly xtype: string = 'navigationview';

  /** What the button that leads back does. */
  goBack: () => void = () => this.pop();

  readonly bar = new TitleBar({ docked: 'top' });
  readonly #backButton: Button;
  readonly #titles = new WeakMap<Component, string | Markup>();

  constructor({ backButton, ...config }: NavigationViewConfig = {}) {
    super({ ...config, layout: 'card' });
    this.#backButton = this.bar.add(new Button({ ...backButton, docked: 'left', hidden: true }));
    this.#backButton.on('tap', () => {
      // The second tap of two isn't meant for the view that only just comes.
      if (!this.activeItem?.element.getAnimations().length) this.goBack();
    });
    this.add(this.bar);
  }

  /** The views from the lowest to the one that shows. */
  get views(): readonly Component[] {
    return this.cards;
  }

  /** Puts a view on top. */
  push<X extends Xtype>(item: Description<X>, title: string | Markup): ComponentOf<X>;
  push<C extends Component>(view: C, title: string | Markup): C;
  push(item: Item, title: string | Markup): Component {
    const view = create(item);
    const hadFocus = this.#hasFocus;
    this.#titles.set(view, title);
    this.activate(view, { type: 'slide', direction: 'left' });
    this.#showTop(hadFocus);
    this.fire('push', this, view);
    return view;
  }

  /** Ends the topmost view, unless it is the only one. What was typed in it is reported while it still stands. */
  pop(): void {
    const view = this.activeItem;
    if (view?.isType('formpanel')) (view as FormPanel).settle();
    if (!view || view !== this.activeItem || this.views.length < 2) return;
    const hadFocus = this.#hasFocus;
    this.remove(view, { destroy: true, transition: { type: 'slide', direction: 'right' } });
    this.#showTop(hadFocus);
    this.fire('pop', this, view);
  }

  get #hasFocus(): boolean {
    return this.element.contains(document.activeElement);
  }

  /** The focus was on something that has gone. The view that shows takes it. */
  #showTop(takesFocus: boolean): void {
    const view = this.activeItem!;
    this.bar.title = this.#titles.get(view) ?? '';
    this.#backButton.hidden = this.views.length < 2;
    if (takesFocus) focusInside(view.element);
  }
}
