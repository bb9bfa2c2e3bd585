/*
 * Holds a grid of photo cells and fits the bar, the bottom toolbar and the empty note to one of
 * three modes: no photos, viewing, or choosing. Two things decide what is shown: the flag
 * `#isChoosing` and the `isTicked` of the cells in the grid. Whatever changes them here ends in
 * `#draw`, which works out the whole look afresh from both and keeps nothing of its own. The taps
 * on the mode and remove buttons are not handled here; their handlers use `isChoosing`, `choose`
 * and `chosen`.
 */
import { FullScreenPanel } from 'Mobile/view/FullScreenPanel';
import { orderBar } from 'Mobile/view/phone/orderBar';
import { text } from 'Morlan/mobile/common/Localization';
import { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { TitleBar } from 'framework/ui/TitleBar';
import type { Toolbar } from 'framework/ui/Toolbar';
import type { AttachmentCell } from './AttachmentCell';
import { AttachmentsGrid } from './AttachmentsGrid';
import { slideDownButton } from './slideDownButton';

declare module 'framework/ui/ids' {
  interface Ids {
    attachmentsUploadPanel: AttachmentsUploadPanel;
    uploadAttachmentsTitle: TitleBar;
    attachmentMode: Button;
    cameraCell: Button;
    phoneNoPhotoNote: Component;
    ulattachmentsBottomToolBar: Toolbar;
    uploadAttachmentsRemove: Button;
  }
}

/** The title, and what the button beside it says. Without that text there is no button. */
const MODES = {
  none: { title: 'PhoneAttachmentsUploadTitle', next: '' },
  view: { title: 'PhoneAttachmentsUploadTitle', next: 'PhoneAttachmentsSelect' },
  choose: { title: 'PhoneAttachmentsUploadSelectItem', next: 'Cancel' },
};

/** The photos of a form on the phone's whole screen, where more are taken, and some chosen to be removed. */
export class AttachmentsUploadPanel extends FullScreenPanel {
  readonly #grid: AttachmentsGrid;
  /**
   * Not the same as the mode: without any cells the mode is 'none', even while this is true.
   */
  #isChoosing = false;

  constructor() {
    const cameraCell = new Button({
      itemId: 'cameraCell',
      ui: 'plain',
      cls: 'm-camera-cell',
      iconCls: 'kep-icon-camera',
      label: text('TakePhoto'),
    });
    // Made before `super` because the items need it, and `this` can't be used until `super` has
    // returned.
    const grid = new AttachmentsGrid('ulattachmentsGrid', cameraCell);
    super({
      id: 'attachmentsUploadPanel',
      items: [
        orderBar({
          itemId: 'uploadAttachmentsTitle',
          items: [slideDownButton(), { xtype: 'button', itemId: 'attachmentMode', docked: 'right' }],
        }),
        grid,
        {
          xtype: 'container',
          itemId: 'phoneNoPhotoNote',
          cls: 'm-no-photo',
          items: [
            { xtype: 'label', text: text('PhoneAttachmentsNoPhoto') },
            { xtype: 'label', text: text('PhoneAttachmentsTakeOne') },
          ],
        },
        {
          xtype: 'toolbar',
          itemId: 'ulattachmentsBottomToolBar',
          docked: 'bottom',
          cls: 'm-action-toolbar',
          pack: 'end',
          items: [
            {
              xtype: 'button',
              itemId: 'uploadAttachmentsRemove',
              iconCls: 'kep-icon-bin',
              label: text('ButtonRemove'),
            },
          ],
        },
      ],
    });
    this.#grid = grid;
    // Goes through the setter, not the field, so that the ticks are dropped and the panel is
    // redrawn too. A photo added in the middle of a choice therefore ends it, and after hiding,
    // the panel opens again without old ticks.
    const endChoice = () => {
      this.isChoosing = false;
    };
    grid.on('add', endChoice);
    this.on('hide', endChoice);
    // A removal doesn't end the choice, but the count has to be drawn again. When the last photo
    // goes, the mode falls back to 'none' until 'add' or 'hide' resets the flag.
    grid.on('remove', () => this.#draw());
    this.#draw();
  }

  /** Do taps choose photos? Otherwise they open them. */
  get isChoosing(): boolean {
    return this.#isChoosing;
  }
  set isChoosing(isChoosing: boolean) {
    this.#isChoosing = isChoosing;
    // `false` is a cell that can be ticked but isn't yet, `undefined` one outside a choice.
    // Setting either loses earlier ticks, so setting true twice starts the choice over.
    for (const cell of this.#grid.cells) cell.isTicked = isChoosing ? false : undefined;
    this.#draw();
  }

  /**
   * Call it only while `isChoosing` is true: `!undefined` is true, so a cell would be ticked
   * outside a choice as well, and the title would show a count.
   */
  choose(cell: AttachmentCell): void {
    cell.isTicked = !cell.isTicked;
    this.#draw();
  }

  /**
   * Read from the ticks each time, so there is no second list to keep in step. The cells come in
   * the order of the grid.
   */
  get chosen(): readonly AttachmentCell[] {
    return this.#grid.cells.filter(({ isTicked }) => isTicked);
  }

  #draw(): void {
    const { length } = this.chosen;
    // The empty grid is asked about first and wins over the flag. With 3 cells, 2 of them ticked
    // in a choice, the mode is 'choose', the title starts with 2 and the remove button is enabled;
    // with no tick the title is the mode's own and the button is disabled.
    const mode = !this.#grid.cells.length ? 'none' : this.#isChoosing ? 'choose' : 'view';
    const { title, next } = MODES[mode];
    const count = `${length}${text(length === 1 ? 'PhonePhotoSelect' : 'PhonePhotosSelect')}`;
    this.down('#uploadAttachmentsTitle')!.title = length ? count : text(title);
    const modeButton = this.down('#attachmentMode')!;
    modeButton.hidden = !next;
    modeButton.text = next && text(next);
    this.down('#attachmentSlideDown')!.hidden = mode === 'choose';
    this.down('#ulattachmentsBottomToolBar')!.hidden = mode !== 'choose';
    this.down('#uploadAttachmentsRemove')!.disabled = !length;
    this.down('#phoneNoPhotoNote')!.hidden = mode !== 'none';
    this.toggleCls('m-choosing', mode === 'choose');
  }
}
