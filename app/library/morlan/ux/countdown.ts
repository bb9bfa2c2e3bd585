import './countdown.css';

/** How the disc looks, as CSS values. Left out, it covers what it replaces, else the whole element. */
export interface CountdownOptions {
  /** The colour of the time left. */
  spinnerColor?: string;
  /** The colour of the time gone. */
  elementBackColor?: string;
  spinnerTop?: string;
  spinnerLeft?: string;
  spinnerWidth?: string;
  spinnerHeight?: string;
  /** The part of the element whose place the disc takes, such as a button's icon. */
  UIElement?: HTMLElement;
}

/** What ends the countdown over an element. */
const endings = new WeakMap<HTMLElement, () => void>();

const pixels = (size: number | undefined) => (size ? `${size}px` : undefined);

/** Lays a disc over an element that shows, second by second, how much time is left. It starts anew if there is one. */
export function placeCountDownTimerOnComponent(
  element: HTMLElement | null | undefined,
  seconds: number,
  options: CountdownOptions = {},
): void {
  if (!element || !(seconds > 0)) return;
  expireCountDownTimerOnComponent(element);
  const { UIElement: replaced } = options;
  const disc = document.createElement('div');
  disc.className = 'm-countdown-timer-spinner';
  Object.assign(disc.style, {
    position: replaced && 'relative',
    top: options.spinnerTop,
    left: options.spinnerLeft,
    width: options.spinnerWidth ?? pixels(replaced?.offsetWidth),
    height: options.spinnerHeight ?? pixels(replaced?.offsetHeight),
    color: options.spinnerColor,
    backgroundColor: options.elementBackColor,
  });
  if (replaced) replaced.hidden = true;
  element.prepend(disc);
  // An animation goes on while the page is hidden, where timers are held back.
  const count = disc.animate(
    { '--time-left': ['100%', '0%'] },
    { duration: seconds * 1000, easing: `steps(${seconds})` },
  );
  count.onfinish = () => expireCountDownTimerOnComponent(element);
  endings.set(element, () => {
    count.cancel();
    disc.remove();
    if (replaced) replaced.hidden = false;
  });
}

/** Takes the disc away and shows what it replaced. */
export function expireCountDownTimerOnComponent(element: HTMLElement | null | undefined): void {
  if (!element) return;
  endings.get(element)?.();
  endings.delete(element);
}
