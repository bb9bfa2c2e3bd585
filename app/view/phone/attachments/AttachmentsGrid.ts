/*
 * Keeps a row of cells in step with the records of `AttachmentsStore`. `#follow` adds, removes and
 * orders cells, and `#draw` has them show the state of their files. Both do nothing while the grid
 * can't be seen, so `painted` runs them to catch up on what was missed.
 */
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { followRecords } from 'framework/data/followRecords';
import type { Component } from 'framework/ui/Component';
import { Container } from 'framework/ui/Container';
import { AttachmentCell } from './AttachmentCell';
import './AttachmentsGrid.css';

/** Shows `AttachmentsStore` while it can be seen: a square cell for each attachment, after the cell that stands first. */
export class AttachmentsGrid extends Container {
  readonly #first: readonly Component[];

  constructor(itemId: string, first?: Component) {
    super({ itemId, cls: 'm-attachments-grid', scrollable: 'vertical', items: first ?? [] });
    // Copied before any cell is added, so its length stays the number of items that stand before
    // the cells: 0 or 1.
    this.#first = [...this.items];
    // `#follow` goes first so that gone attachments aren't drawn. New cells draw themselves, but
    // those that stayed may have missed a change of state.
    this.on('painted', () => {
      this.#follow();
      this.#draw();
    });
    this.keepUntilEnd(
      followRecords(getStore('AttachmentsStore'), () => this.#follow()),
      AttachmentManager.on('changed', () => this.#draw()),
    );
  }

  get cells(): readonly AttachmentCell[] {
    return this.items.slice(this.#first.length) as AttachmentCell[];
  }

  #draw(): void {
    if (this.isVisible) for (const cell of this.cells) cell.draw();
  }

  /** The cells of attachments that stay do so too. */
  #follow(): void {
    if (!this.isVisible) return;
    const { records } = getStore('AttachmentsStore');
    // Keyed by the record object, so a new object with the same data gets a new cell. The map is a
    // snapshot, which lets cells be removed while it is gone through.
    const present = new Map(this.cells.map((cell) => [cell.attachment, cell]));
    for (const [attachment, cell] of present) if (!records.includes(attachment)) this.remove(cell, { destroy: true });
    records.forEach((attachment, index) => {
      const cell = present.get(attachment);
      // `cells` is read afresh each time because inserting shifts it. With one first item, cells
      // A, B, C and records A, C, D: B has been removed, A and C match, and D is inserted at 1 + 2
      // = 3. `!cell` is needed for D, as past the end both sides are undefined and would count as
      // equal.
      if (this.cells[index] !== cell || !cell)
        this.insert(this.#first.length + index, cell ?? new AttachmentCell({ record: attachment }));
    });
  }
}
