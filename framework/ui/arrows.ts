/** The place in a row that a key leads to from another; beyond the ends it starts again from the other end. */
const STEPS: Record<string, (from: number, count: number) => number> = {
  ArrowLeft: (from, count) => (from + count - 1) % count,
  ArrowRight: (from, count) => (from + 1) % count,
  Home: () => 0,
  End: (_, count) => count - 1,
};

/** Lets the arrow keys, Home and End move the focus along the buttons in an element. */
export function followArrows(row: HTMLElement): void {
  row.addEventListener('keydown', (event) => {
    const buttons = [...row.querySelectorAll<HTMLElement>('button:enabled')].filter((one) => one.checkVisibility());
    const step = STEPS[event.key];
    if (!step || !buttons.length) return;
    event.preventDefault();
    buttons[step(buttons.indexOf(event.target as HTMLElement), buttons.length)]!.focus();
  });
}
