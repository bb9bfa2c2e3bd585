/*
 * Starts an application with a profile and controllers that record what happens to them, and
 * compares the record with the expected order. The first test goes from the start through a screen
 * built by its general name to a tap on its button. The second fires taps directly at buttons to
 * see which handlers still run. Handlers are bound to selectors in init, before any matching
 * button exists.
 */
import { Application } from 'framework/application/Application';
import { Controller } from 'framework/application/Controller';
import { Profile } from 'framework/application/Profile';
import { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import { create } from 'framework/ui/factory';
import { Root } from 'framework/ui/Root';
import type { Tap } from 'framework/ui/taps';
import 'framework/ui/kinds';
import { expect, test } from 'vitest';
import { expectError } from '../support/setup';

declare module 'framework/ui/ids' {
  interface Ids {
    send: Button;
  }
}

declare module 'framework/application/Application' {
  interface Controllers {
    OrderController: OrderController;
    PhoneOrderController: PhoneOrderController;
  }
}

/**
 * Shared by the classes below. The test empties it after the start, so that its second comparison
 * sees the tap alone.
 */
const steps: string[] = [];

class OrderController extends Controller {
  protected readonly sendButton = this.reference('#send');

  override init(): void {
    this.control(this.sendButton, 'tap', () => this.onSend());
  }
  protected onSend(): void {
    steps.push('sent');
  }
}

class ListController extends Controller {
  readonly #heard: unknown[];

  constructor(heard: unknown[]) {
    super();
    this.#heard = heard;
  }

  override init(): void {
    const buttons = this.reference('button.m-refresh');
    this.control(buttons, 'tap', (button) => {
      this.#heard.push(button.text);
      // Takes away the next handler while the event is still being handed round. The constant is
      // declared further down, which works because this runs at a tap, after init has finished.
      release();
      if (button.text === 'Forms') button.destroy();
    });
    const release = this.control(buttons, 'tap', () => this.#heard.push('released'));
    this.control(buttons, 'tap', (button) => this.#heard.push(`${button.text} again`));
  }
}

class PhoneOrderController extends OrderController {
  override init(): void {
    super.init();
    this.control(this.sendButton, 'initialize', (button) => steps.push(`initialize ${button.text}`));
  }
  /**
   * Overrides a method that the base class calls from its handler, so one tap runs both parts. The
   * rejection comes after the steps are recorded, and reaches the test as the expected error
   * PhoneOrderController.tap.
   */
  protected override async onSend(): Promise<void> {
    super.onSend();
    steps.push(`by phone, ${this.sendButton.all().length} button`);
    await Promise.reject(new Error('no network'));
  }
  override launch(): void {
    steps.push('controller launched');
  }
}

/**
 * Fails both at once and through a promise; neither may keep the other controller from starting.
 */
class BrokenController extends Controller {
  override init(): void {
    throw new Error('no start');
  }
  override async launch(): Promise<void> {
    throw new Error('no launch');
  }
}

class PhonePane extends Container {
  static override readonly xtype = 'phonepane';
}

class Phone extends Profile {
  readonly name = 'Phone';
  override readonly controllers = [PhoneOrderController];
  /**
   * The key is the name under which screens ask for the view; the class is what this profile
   * supplies for it.
   */
  override readonly views = { mainPane: PhonePane };
  override launch(): void {
    steps.push('profile launched');
  }
}

test('a profile, its controllers and its screens serve the run', () => {
  expectError('BrokenController.init');
  expectError('BrokenController.launch');
  expectError('PhoneOrderController.tap');
  const application = new Application();
  application.start({
    profile: new Phone(),
    controllers: [BrokenController],
    launch: () => steps.push('application launched'),
  });
  // The broken controller leaves no gap: the launches of the profile, the application and the
  // working controller follow in this order.
  expect(steps.splice(0)).toEqual(['profile launched', 'application launched', 'controller launched']);

  const controller = application.getController('OrderController');
  expect(controller).toBeInstanceOf(PhoneOrderController);
  // The base name and the name of the subclass lead to the same instance, so code that knows just
  // the general name gets the phone's version.
  expect(application.getController('PhoneOrderController')).toBe(controller);

  const pane = create({ xtype: 'mainPane' });
  expect(pane).toBeInstanceOf(PhonePane);
  new Root().add(pane);
  const button = pane.add({ xtype: 'button', id: 'send', text: 'Send' });
  button.element.click();
  expect(steps).toEqual(['initialize Send', 'sent', 'by phone, 1 button']);
});

test('a handler is not called once it is released or its component has ended, not even within the same event', () => {
  const heard: unknown[] = [];
  new ListController(heard).init();
  const [jobs, forms] = ['Jobs', 'Forms'].map((text) => new Button({ cls: 'm-refresh', text }));
  for (const button of [jobs, forms]) button!.fire('tap', button!, {} as Tap);
  // For Jobs the second handler is released by the first, and the third still runs. Forms is
  // destroyed in the first handler, so "Forms again" is missing.
  expect(heard).toEqual(['Jobs', 'Jobs again', 'Forms']);
});
