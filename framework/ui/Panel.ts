import { type Component, type Side, type Size, toLength } from './Component';
import { Container, type ContainerConfig } from './Container';
import { idOf } from './idOf';
import { keepPlaced, makeModal, planeOf } from './layers';
import './Panel.css';

export interface PanelConfig extends ContainerConfig {
  /** It floats, dims what lies below it and keeps taps and keys from there. */
  modal?: boolean;
  /** A tap on the dimmed part of the screen hides it, and so does the Escape key. */
  hideOnMaskTap?: boolean;
  /** The edge of the screen from which it slides in, and to which it slides out. */
  slide?: Side;
  /** It stays whatever comes on the screen by itself: only its own buttons close it. */
  isSteady?: boolean;
  /** Where it stands above or below something and has no room there, it takes the other side. */
  flips?: boolean;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    panel: typeof Panel;
  }
}

type Vertical = 'top' | 'center' | 'bottom';
type Horizontal = 'left' | 'center' | 'right';
/** A corner of a box, the middle of one of its sides, or its centre. */
export type Point = `${Vertical} ${Horizontal}`;

const SIDES = ['top', 'right', 'bottom', 'left'] as const;

/** Where a line lies on the way through a box. */
const SHARES = { top: 0, left: 0, center: 0.5, bottom: 1, right: 1 };
const OPPOSITE = { top: 'bottom', center: 'center', bottom: 'top' } as const;

/** Where a panel stands between two sides of the screen, by the distances given from them. */
function standing(near: Size | undefined, far: Size | undefined): string {
  if (near === undefined) return far === undefined ? 'center' : 'end';
  return far === undefined ? 'start' : 'stretch';
}

/**
 * An ordinary container, unless it is modal or has a `layer`: then it floats over the screen, hidden until it
 * is shown. It stands in the middle where no distance from a side is given, and moves rather than leave the screen.
 */
export class Panel extends Container {
  static override readonly xtype: string = 'panel';

  readonly #isSteady: boolean;
  readonly #flips: boolean;
  #targetWatch: IntersectionObserver | undefined;

  constructor(config: PanelConfig = {}) {
    const layer = config.layer ?? (config.modal ? 'panel' : undefined);
    super({ ...config, layer, hidden: config.hidden ?? !!layer });
    this.#isSteady = !!config.isSteady;
    this.#flips = !!config.flips;
    if (!layer) return;
    const { element } = this;
    const title = this.down('titlebar')?.heading ?? this.items.find(({ docked }) => docked === 'top')?.element;
    element.role = 'dialog';
    if (title) element.setAttribute('aria-labelledby', idOf(title));
    element.classList.add('ui-panel');
    if (config.slide) element.classList.add('ui-slide', `ui-slide-${config.slide}`);
    for (const side of SIDES) element.style.setProperty(`--from-${side}`, toLength(config[side] ?? 0));
    element.style.justifySelf = standing(config.left, config.right);
    element.style.alignSelf = standing(config.top, config.bottom);
    if (config.modal) makeModal(this);
    if (config.hideOnMaskTap) this.#hideFromOutside();
  }

  /**
   * Shows the panel with a point of its own on a point of something else: `menu.showBeside(button, 'top left',
   * 'top right')`. It follows the other thing, whose size it knows as `--target-width` and `--target-height`, and hides
   * once that has left the screen.
   */
  showBeside(target: Component | HTMLElement, own: Point, other: Point): void {
    const neighbour = target instanceof HTMLElement ? target : target.element;
    const { style } = this.element;
    for (const side of SIDES) {
      style[side] = '';
      style.removeProperty(`--from-${side}`);
    }
    style.justifySelf = 'start';
    keepPlaced(this, () => this.#standBeside(neighbour.getBoundingClientRect(), own, other));
    this.show();
    this.#targetWatch ??= new IntersectionObserver((entries) => {
      if (!entries.at(-1)!.isIntersecting) this.hide();
    });
    this.#targetWatch.disconnect();
    this.#targetWatch.observe(neighbour);
  }

  #standBeside(target: DOMRect, own: Point, other: Point): void {
    if (!target.width && !target.height) return;
    const { style, offsetParent: screen } = this.element;
    style.setProperty('--target-width', `${target.width}px`);
    style.setProperty('--target-height', `${target.height}px`);
    const [ownY, ownX] = own.split(' ') as [Vertical, Horizontal];
    const [otherY, otherX] = other.split(' ') as [Vertical, Horizontal];
    const { width, height } = this;
    const [lastX, lastY] = [screen!.clientWidth - width, screen!.clientHeight - height];
    const left = target.left + SHARES[otherX] * target.width - SHARES[ownX] * width;
    const meet = (line: Vertical, its: Vertical) => target.top + SHARES[its] * target.height - SHARES[line] * height;
    const [usual, flipped] = [meet(ownY, otherY), meet(OPPOSITE[ownY], OPPOSITE[otherY])];
    const hasRoom = (top: number) => top >= 0 && top <= lastY;
    const isFlipped = this.#flips && !hasRoom(usual) && hasRoom(flipped);
    const top = Math.max(0, Math.min(isFlipped ? flipped : usual, lastY));
    style.left = `${Math.max(0, Math.min(left, lastX))}px`;
    // A panel above its target is held by its lower edge, which stays there when the content gets its height.
    const isAbove = (isFlipped ? OPPOSITE[ownY] : ownY) === 'bottom';
    style.alignSelf = isAbove ? 'end' : 'start';
    style.top = `${isAbove ? top - lastY : top}px`;
  }

  /** Hides for something that comes on the screen by itself, unless it is steady. */
  giveWay(): void {
    if (!this.#isSteady) this.hide();
  }

  override destroy(): void {
    this.#targetWatch?.disconnect();
    super.destroy();
  }

  #hideFromOutside(): void {
    const plane = planeOf(this);
    plane.addEventListener('click', ({ target }) => {
      if (target === plane) this.hide();
    });
    plane.addEventListener('keydown', ({ key, defaultPrevented }) => {
      if (key === 'Escape' && !defaultPrevented) this.hide();
    });
  }
}
