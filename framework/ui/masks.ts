import type { Release } from 'framework/events/Observable';
import { language } from 'framework/language';
import type { Component } from './Component';
import { coverScreen, screenChanged } from './layers';
import { showText } from './markup';
import { makeSpinner } from './spinner';
import './masks.css';

/** What a mask covers. */
export type Masked = Component | 'screen';

export interface MaskConfig {
  /** The name of the work that the mask stands for. Without one it is the common mask of what it covers. */
  work?: string;
  /** Stands beside the spinner: the usual text where none is given, nothing where it is empty. */
  text?: string;
  spinner?: boolean;
  /** Without dimming and spinner the mask is invisible and only blocks. */
  dim?: boolean;
}

/** What taps, swipes, pulls and typing begin with. */
const BEGINNINGS = ['pointerdown', 'touchstart', 'click', 'keydown'];

/** Lets nobody hear what begins in something masked. To be called before others listen to the whole page. */
export function silenceMasked(page: Document): void {
  const silence = (event: Event) => {
    if (!(event.target as Element).closest('.ui-masked')) return;
    event.stopImmediatePropagation();
    // Not every browser keeps the focus out. What is typed there goes nowhere, and the Tab key leads on.
    if (event instanceof KeyboardEvent && event.key !== 'Tab') event.preventDefault();
  };
  for (const type of BEGINNINGS) page.addEventListener(type, silence, { capture: true });
}

const isBusy = ({ spinner = true }: MaskConfig) => spinner;

/** All masks over one thing, drawn as one. */
class Cover {
  readonly masks = new Map<string, MaskConfig>();
  readonly #masked: Masked;
  readonly #element = document.createElement('div');
  readonly #box = document.createElement('div');
  readonly #text = document.createElement('span');
  #uncover: Release | undefined;

  constructor(masked: Masked) {
    this.#masked = masked;
    this.#element.className = 'ui-mask';
    this.#element.role = 'status';
    this.#box.className = 'ui-busy';
    this.#box.append(makeSpinner(), this.#text);
    this.#element.append(this.#box);
  }

  draw(): void {
    const masks = [...this.masks.values()];
    if (!masks.length) {
      this.#uncover?.();
      this.#uncover = undefined;
      return;
    }
    const busy = masks.findLast(isBusy);
    this.#box.hidden = !busy;
    showText(this.#text, busy?.text ?? language.busyText);
    this.#element.classList.toggle(
      'ui-dim',
      masks.some(({ dim = true }) => dim),
    );
    this.#uncover ??= this.#putOn();
  }

  #putOn(): Release {
    const masked = this.#masked;
    // Panels stand over the main pane, and what covers the pane covers them too.
    if (masked === 'screen' || (masked.parent?.isType('root') && !masked.layer)) {
      return coverScreen('mask', this.#element);
    }
    const stopFollowing = this.#follow(masked.element);
    masked.addCls('ui-masked');
    screenChanged();
    return () => {
      stopFollowing();
      this.#element.remove();
      masked.removeCls('ui-masked');
      screenChanged();
    };
  }

  /** Keeps the mask in an element, and there over the part that can be seen. */
  #follow(masked: HTMLElement): Release {
    const { style } = this.#element;
    const place = () => {
      // Where it was put before, it may hold open room that the content no longer takes.
      style.translate = '';
      const { scrollLeft, scrollTop, scrollHeight, clientHeight } = masked;
      // Where lists bounce, they can be further than at their end.
      style.translate = `${scrollLeft}px ${Math.min(scrollTop, scrollHeight - clientHeight)}px`;
    };
    const sizes = new ResizeObserver(place);
    const putIn = () => {
      if (this.#element.parentElement !== masked) masked.append(this.#element);
      for (const content of masked.children) sizes.observe(content);
    };
    putIn();
    place();
    // A template that draws anew wipes all that was there.
    const keeper = new MutationObserver(putIn);
    keeper.observe(masked, { childList: true });
    masked.addEventListener('scroll', place);
    return () => {
      keeper.disconnect();
      sizes.disconnect();
      masked.removeEventListener('scroll', place);
    };
  }
}

const covers = new Map<Masked, Cover>();

function coverOf(masked: Masked): Cover {
  const present = covers.get(masked);
  if (present) return present;
  const cover = new Cover(masked);
  covers.set(masked, cover);
  if (masked !== 'screen') {
    masked.once('destroy', () => {
      cover.masks.clear();
      cover.draw();
      covers.delete(masked);
    });
  }
  return cover;
}

/**
 * Keeps taps and keys from something until `hideMask` is called for the same work, by whomever. A second call
 * for that work changes its mask.
 */
export function showMask(masked: Masked, mask: MaskConfig = {}): void {
  const { work = '' } = mask;
  const cover = coverOf(masked);
  cover.masks.delete(work);
  cover.masks.set(work, mask);
  cover.draw();
}

/** Lifts the mask of one work, or the common one. The masks of other works stay. */
export function hideMask(masked: Masked, work = ''): void {
  const cover = covers.get(masked);
  if (cover?.masks.delete(work)) cover.draw();
}

/** The mask with a spinner that lies over something, if any; `showMask` puts it on again. */
export function busyMask(masked: Masked): MaskConfig | undefined {
  return [...(covers.get(masked)?.masks.values() ?? [])].findLast(isBusy);
}

/** Lifts every mask with a spinner, wherever it is. */
export function hideAllBusyMask(): void {
  for (const [masked, { masks }] of covers) {
    for (const [work, mask] of masks) {
      if (isBusy(mask)) hideMask(masked, work);
    }
  }
}
