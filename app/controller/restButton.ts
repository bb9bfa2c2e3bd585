import { Globals } from 'Morlan/mobile/common/Globals';
import { expireCountDownTimerOnComponent, placeCountDownTimerOnComponent } from 'Morlan/ux/countdown';
import type { Release } from 'framework/events/Observable';
import type { Button } from 'framework/ui/Button';

const { SPAMMING_PREVENTION_COUNTDOWN_IN_MSECS } = Globals.Internal;

/** Lets a button rest that has kept the server busy, and shows for how long. Gives what ends that early. */
export function restButton(button: Button): Release {
  const { element } = button;
  button.disabled = true;
  placeCountDownTimerOnComponent(element, SPAMMING_PREVENTION_COUNTDOWN_IN_MSECS / 1000, {
    UIElement: element.querySelector<HTMLElement>('.ui-icon') ?? undefined,
  });
  const end = () => {
    clearTimeout(timer);
    button.disabled = false;
    expireCountDownTimerOnComponent(element);
  };
  const timer = setTimeout(end, SPAMMING_PREVENTION_COUNTDOWN_IN_MSECS);
  return end;
}
