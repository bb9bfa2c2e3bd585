import { Container } from './Container';
import { Field } from './Field';
import { silenceMasked } from './masks';
import { watchScrolling } from './scrolling';
import { recognizeTaps } from './taps';
import './Root.css';

declare module './ids' {
  interface Ids {
    root: Root;
  }
}

/** A web page opens in a tab of its own, and not in place of the client. */
function openBeside({ target }: Event): void {
  const link = (target as Element).closest<HTMLAnchorElement>('a[href^="http"]');
  if (link) link.target = '_blank';
}

/**
 * The screen itself. Its items are the main pane, the banner, floating panels and the lock screen; masks and
 * message boxes are not among them.
 */
export class Root extends Container {
  static override readonly xtype: string = 'root';

  constructor() {
    super({ id: 'root', cls: 'ui-root', layout: 'fit' });
    document.body.prepend(this.element);
    silenceMasked(document);
    recognizeTaps(document);
    watchScrolling(document);
    Field.listen(document);
    document.addEventListener('click', openBeside, { capture: true });
    this.initialize();
  }

  override get isRunning(): boolean {
    return true;
  }

  override get isVisible(): boolean {
    return !this.hidden && !this.isDestroyed;
  }
}
