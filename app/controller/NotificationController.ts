import { app } from 'Mobile/app';
import { NotificationPane } from 'Mobile/view/NotificationPane';
import { isAllStored } from 'Morlan/common/data/proxy/Turns';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { clearBadge } from 'Morlan/mobile/common/utilities/clearBadge';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { Controller } from 'framework/application/Controller';
import { showAlert } from 'framework/ui/MessageBox';
import { appeared, vanished } from 'framework/ui/taps';
import { device } from 'platform/Device';
import { push } from 'platform/Push';

declare module 'framework/application/Application' {
  interface Controllers {
    NotificationController: NotificationController;
  }
  interface ApplicationEvents {
    /**
     * The crew is to see this text for a moment. An empty one shows the last again. One that must be read stays for its
     * whole time, whatever comes meanwhile, and waits for the crew while nobody sees the client or something covers it.
     * Before a refusal has been read, the client doesn't even start anew.
     */
    onReceiveNotification: [text: string, mustBeRead?: boolean | 'refusal'];
  }
}

/** What the push service of Windows hands over with a message. */
interface ReceivedPush {
  additionalData?: { pushNotificationReceivedEventArgs?: { cancel: boolean } };
}

const SHOWN_FOR = 5000;
/** How often, in milliseconds, to look whether the crew can see a text. */
const LOOK = 250;

/** Shows news to the crew, and has the server's notifications pulled when the server calls or the client is back. */
export class NotificationController extends Controller {
  protected readonly screen = this.reference('#root');
  protected readonly pane = this.reference('#notificationpane');
  protected readonly text = this.reference('#notificationtext');

  /** The texts that must be read, the one that shows first. */
  readonly #toRead: string[] = [];
  /** All refusals so far. */
  readonly #refusals = new Set<string>();
  /** The latest other text. It shows when none of those is left. */
  #news: string | undefined;
  #isListening = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  override init(): void {
    app.on('appActivated', () => this.onAppActivated());
    app.on('onReceiveNotification', (text, mustBeRead) => this.onReceiveNotification(text, mustBeRead));
    for (const event of ['taskDetailStoreSynced', 'taskRefreshComplete'] as const) {
      app.on(event, () => this.initializeNotificationListeners());
    }
    app.on('allStored', (isStored) => this.onAllStored(isStored));
    const goOn = () => {
      const [first] = this.#toRead;
      if (first !== undefined) this.#show(first);
    };
    device.onHide(goOn);
    device.onResume(goOn);
    this.control(this.pane, 'tap', (pane) => {
      this.#showNext();
      // A second tap isn't meant for what lay below.
      if (pane.hidden) vanished(pane.element);
    });
  }

  /** The first steps of the start have written something already. */
  override launch(): void {
    if (!isAllStored()) this.onAllStored(false);
  }

  /** What changes from now on is news to the crew: its orders are there. */
  initializeNotificationListeners(): void {
    if (this.#isListening) return;
    this.#isListening = true;
    push.onMessage((data) => this.retrieveNotification(data));
    device.onResume(() => this.retrieveNotification());
  }

  retrieveNotification(data?: unknown): void {
    // The system shows no notice of its own beside the banner.
    const received = (data as ReceivedPush | undefined)?.additionalData?.pushNotificationReceivedEventArgs;
    if (received) received.cancel = true;
    NotificationHandler.retrieveNotification(true, false);
  }

  /** Empties the banner. Gives the refusals that must still be read, which are the caller's to show from now on. */
  takeRefusals(): string[] {
    clearTimeout(this.#timer);
    this.#news = undefined;
    this.pane()?.hide();
    return this.#toRead.splice(0).filter((text) => this.#refusals.has(text));
  }

  protected onAppActivated(): void {
    clearBadge('Application badge cleared', 'Application badge could not be cleared');
  }

  protected onReceiveNotification(text: string, mustBeRead: boolean | 'refusal' = false): void {
    if (mustBeRead === 'refusal') this.#refusals.add(text);
    if (this.#toRead.includes(text)) return;
    const hasToWait = this.#toRead.length > 0;
    if (mustBeRead) this.#toRead.push(text);
    else this.#news = text;
    if (!hasToWait) this.#show(text);
  }

  protected onAllStored(isStored: boolean): void {
    if (isStored) {
      this.onReceiveNotification(text('StoredAgain'), true);
    } else {
      this.#takeBack(text('StoredAgain'));
      showAlert(text('WarningHeader'), text('NotStored'));
    }
  }

  /** A text that doesn't hold any more must not be read. */
  #takeBack(text: string): void {
    const place = this.#toRead.indexOf(text);
    if (place > 0) this.#toRead.splice(place, 1);
    else if (place === 0) this.#showNext();
  }

  #show(text: string): void {
    clearTimeout(this.#timer);
    if (document.hidden && this.#toRead.length) {
      this.pane()?.hide();
      return;
    }
    Logger.info('Show notification');
    const pane = this.pane() ?? this.screen()!.add(new NotificationPane());
    if (text) this.text()!.text = text;
    pane.show();
    // A finger that hits it now didn't mean it: nobody has read the text yet.
    appeared(pane.element);
    this.#wait(SHOWN_FOR);
  }

  /** The time of a text that must be read begins anew for as long as something covers it. */
  #wait(timeLeft: number): void {
    this.#timer = setTimeout(() => {
      if (this.#toRead.length && this.pane()!.isCovered) this.#wait(SHOWN_FOR);
      else if (timeLeft > LOOK) this.#wait(timeLeft - LOOK);
      else this.#showNext();
    }, LOOK);
  }

  #showNext(): void {
    if (this.#toRead.length) this.#toRead.shift();
    else this.#news = undefined;
    const next = this.#toRead[0] ?? this.#news;
    if (next !== undefined) {
      this.#show(next);
      return;
    }
    Logger.info('Clear notification');
    clearTimeout(this.#timer);
    this.pane()?.hide();
  }
}
