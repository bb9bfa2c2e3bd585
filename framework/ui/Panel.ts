import type { Component, Side, Size } from './Component';
import { Container, type ContainerConfig } from './Container';
import { makeModal, planeOf, raise } from './layers';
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

let anchorCount = 0;

/** Where a panel stands between two sides of the screen, by the distances given from them. */
function standing(near: Size | undefined, far: Size | undefined): string {
  if (near === undefined) return far === undefined ? 'center' : 'end';
  return far === undefined ? 'start' : 'stretch';
}

/** Puts a line of the panel on a line of its anchor: distances from the near and the far side, and the alignment. */
function meet(own: string, near: string, far: string, line: string): [near: string, far: string, align: string] {
  if (own === near) return [`anchor(${line})`, '0', 'start'];
  if (own === far) return ['0', `anchor(${line})`, 'end'];
  return ['0', '0', 'anchor-center'];
}

/**
 * An ordinary container, unless it is modal or has a `layer`: then it floats over the screen, hidden until it
 * is shown. It stands in the middle where no distance from a side is given, and moves rather than leave the screen.
 */
export class Panel extends Container {
  static override readonly xtype: string = 'panel';

  readonly #isSteady: boolean;
  #anchorWatch: IntersectionObserver | undefined;

  constructor(config: PanelConfig = {}) {
    const layer = config.layer ?? (config.modal ? 'panel' : undefined);
    super({ ...config, layer, hidden: config.hidden ?? !!layer });
    this.#isSteady = !!config.isSteady;
    if (!layer) return;
    const { element } = this;
    const title = this.down('titlebar')?.heading ?? this.items.find(({ docked }) => docked === 'top')?.element;
    element.role = 'dialog';
    if (title) element.ariaLabelledByElements = [title];
    element.classList.add('ui-panel');
    if (config.slide) element.classList.add('ui-slide', `ui-slide-${config.slide}`);
    element.style.justifySelf = standing(config.left, config.right);
    element.style.alignSelf = standing(config.top, config.bottom);
    if (config.modal) makeModal(this);
    if (config.hideOnMaskTap) this.#hideFromOutside();
  }

  /**
   * Shows the panel with a point of its own on a point of something else: `menu.showBeside(button, 'top left',
   * 'top right')`. It stays there when the screen turns, and hides once the other thing has left the screen.
   */
  showBeside(target: Component | HTMLElement, own: Point, other: Point): void {
    const anchor = target instanceof HTMLElement ? target : target.element;
    anchor.style.anchorName ||= `--beside-${++anchorCount}`;
    const [ownY, ownX] = own.split(' ') as [Vertical, Horizontal];
    const [otherY, otherX] = other.split(' ') as [Vertical, Horizontal];
    const { style } = this.element;
    style.positionAnchor = anchor.style.anchorName;
    [style.left, style.right, style.justifySelf] = meet(ownX, 'left', 'right', otherX);
    [style.top, style.bottom, style.alignSelf] = meet(ownY, 'top', 'bottom', otherY);
    this.show();
    this.#anchorWatch ??= new IntersectionObserver((entries) => {
      if (!entries.at(-1)!.isIntersecting) this.hide();
    });
    this.#anchorWatch.disconnect();
    this.#anchorWatch.observe(anchor);
  }

  /** Hides for something that comes on the screen by itself, unless it is steady. */
  giveWay(): void {
    if (!this.#isSteady) this.hide();
  }

  override destroy(): void {
    this.#anchorWatch?.disconnect();
    super.destroy();
  }

  /** Brings it before the other panels, where showing it has put it already. */
  toFront(): void {
    raise(this);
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
