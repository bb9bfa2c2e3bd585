import type { AttachmentsData } from 'Mobile/model/AttachmentsModel';
import { text } from 'Morlan/mobile/common/Localization';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Button } from 'framework/ui/Button';
import type { Carousel } from 'framework/ui/Carousel';
import type { ItemConfig } from 'framework/ui/factory';
import { appeared } from 'framework/ui/taps';
import { FullScreenPanel } from './FullScreenPanel';
import { PicturePage } from './PicturePage';
import './ImageViewer.css';

declare module 'framework/ui/ids' {
  interface Ids {
    imageViewer: ImageViewer;
    pictures: Carousel;
    btnremoveimage: Button;
    btnprevimage: Button;
    btnnextimage: Button;
    btncloseview: Button;
  }
}

type Picture = DataRecord<AttachmentsData>;

const button = (itemId: string, iconCls: string, label: string, docked?: 'left' | 'right'): ItemConfig => ({
  xtype: 'button',
  itemId,
  iconCls,
  text: text(label),
  docked,
});

/** Shows pictures one at a time on the whole screen. */
export class ImageViewer extends FullScreenPanel {
  readonly #pages: Carousel;
  #remove: ((picture: Picture) => unknown) | undefined;

  constructor() {
    super({
      id: 'imageViewer',
      cls: 'm-image-viewer',
      items: [
        { xtype: 'carousel', itemId: 'pictures', indicator: false },
        {
          xtype: 'toolbar',
          docked: 'bottom',
          items: [
            button('btnremoveimage', 'm-icon-bin', 'ButtonRemove', 'left'),
            button('btnprevimage', 'm-icon-previous', 'ButtonPrevious'),
            button('btnnextimage', 'm-icon-next', 'ButtonNext'),
            button('btncloseview', 'm-icon-xMark', 'ButtonCloseView', 'right'),
          ],
        },
      ],
    });
    this.#pages = this.down('#pictures')!;
    this.#pages.on('activeitemchange', () => this.#follow());
    this.down('#btnremoveimage')!.on('tap', () => this.#removeShown());
    this.down('#btnprevimage')!.on('tap', () => this.#turn(-1));
    this.down('#btnnextimage')!.on('tap', () => this.#turn(1));
    this.down('#btncloseview')!.on('tap', () => this.hide());
    this.on('hide', () => {
      for (const page of this.#all) page.leave();
    });
  }

  /** Begins with one of the pictures. They can be removed where `remove` is given. */
  showViewer(pictures: readonly Picture[], shown: Picture, remove?: (picture: Picture) => unknown): void {
    this.#remove = remove;
    this.down('#btnremoveimage')!.hidden = !remove;
    const pages = pictures.map((picture) => new PicturePage(picture));
    this.#pages.removeAll({ destroy: true });
    this.#pages.add(...pages);
    this.#pages.activate(pages[pictures.indexOf(shown)]);
    this.show();
    this.#follow();
  }

  /** These are all that is left. The viewer stays for as long as the picture that it shows does. */
  keep(pictures: readonly Picture[]): void {
    if (this.hidden) return;
    const isLeft = (page: PicturePage) => pictures.includes(page.picture);
    if (!isLeft(this.#shown)) this.hide();
    else for (const page of this.#all) if (!isLeft(page)) this.#pages.remove(page, { destroy: true });
    this.#follow();
  }

  get #all(): readonly PicturePage[] {
    return this.#pages.cards as PicturePage[];
  }

  get #shown(): PicturePage {
    return this.#pages.activeItem as PicturePage;
  }

  #turn(step: number): void {
    this.#pages.activeIndex += step;
  }

  /** The next picture takes its place, or else the one before it. */
  #removeShown(): void {
    const { picture } = this.#shown;
    if (this.#all.length === 1) this.hide();
    else {
      this.#pages.remove(this.#shown, { destroy: true });
      // The second tap of two would remove the picture that has taken its place.
      appeared(this.element);
    }
    this.#remove!(picture);
  }

  /** A finger draws the pictures on both sides into view: so they are read, too. */
  #follow(): void {
    if (this.hidden) return;
    const { activeIndex } = this.#pages;
    this.#all.forEach((page, index) => {
      page.isNear = Math.abs(index - activeIndex) <= 1;
    });
    this.down('#btnprevimage')!.disabled = activeIndex <= 0;
    this.down('#btnnextimage')!.disabled = activeIndex === this.#all.length - 1;
  }
}
