import { MobileAppLocalization } from './MobileAppLocalization';

/** What the page shows until the application has a screen: the product's logo and a line of text. */
export const startFrame = {
  /** Tells how the start is going. */
  say(key: string): void {
    const line = document.querySelector('#tovFrame p')!;
    line.textContent = MobileAppLocalization.get(key);
    line.classList.toggle('waits', key === 'LoadingIndicator');
  },

  hide(): void {
    const frame = document.getElementById('tovFrame');
    if (frame) frame.hidden = true;
  },
};
