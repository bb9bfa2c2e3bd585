export type CardMotion = 'slide' | 'flip';

/** How a card gives way to the next, and the side towards which the cards move. */
export interface CardTransition {
  type: CardMotion;
  direction?: 'left' | 'right' | 'up' | 'down';
  /** The share of the way that sliding cards have gone already, drawn by a finger. */
  gone?: number;
}

const WAYS = { left: [-100, 0], right: [100, 0], up: [0, -100], down: [0, 100] } as const;

/** Where a card is after a share of the way that takes it off the screen. */
function after(share: number, direction: keyof typeof WAYS): string {
  const [x, y] = WAYS[direction];
  return `${x * share}% ${y * share}%`;
}

/** How long something slides, in milliseconds: no time at all for a user who wants no motion. */
export function slideTime(): number {
  const time = getComputedStyle(document.documentElement).getPropertyValue('--slide');
  // The built style sheet has it in seconds.
  return Number.parseFloat(time || '0') * (time.endsWith('ms') ? 1 : 1000);
}

/** The cards that are leaving the screen, each with what ends its motion and what comes after that. */
const leaving = new WeakMap<HTMLElement, { end: () => void; after?: () => void }>();

/** Ends the motion of a card that shows again, or is put elsewhere, before it has left the screen. */
export function stopLeaving(card: HTMLElement): void {
  leaving.get(card)?.end();
}

/** Calls back once an element has left the screen: at once, unless it is a card that is still moving. */
export function onceLeft(element: HTMLElement, task: () => void): void {
  const motion = leaving.get(element);
  if (motion) motion.after = task;
  else task();
}

/** Plays the change on the screen. The program has made it already and waits for nothing here. */
export function playTransition(next: HTMLElement | undefined, previous: HTMLElement, transition: CardTransition): void {
  const { type, direction = 'left', gone = 0 } = transition;
  const duration = slideTime();
  if (!duration) return;
  const timing = { duration, easing: 'ease-out' };
  previous.classList.add('ui-leaving');
  const motion =
    type === 'flip'
      ? previous.animate(
          { transform: ['none', 'rotateY(90deg)'] },
          { ...timing, duration: duration / 2, fill: 'forwards' },
        )
      : previous.animate({ translate: [after(gone, direction), after(1, direction)] }, timing);
  if (type === 'flip') {
    const half = { ...timing, duration: duration / 2, delay: duration / 2, fill: 'backwards' } as const;
    next?.animate({ transform: ['rotateY(-90deg)', 'none'] }, half);
  } else {
    next?.animate({ translate: [after(gone - 1, direction), '0 0'] }, timing);
  }
  const end = () => {
    const after = leaving.get(previous)?.after;
    leaving.delete(previous);
    previous.classList.remove('ui-leaving');
    motion.cancel();
    after?.();
  };
  leaving.set(previous, { end });
  motion.finished.then(end, () => {});
}
