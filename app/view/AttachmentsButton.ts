import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { getAttachments } from 'Morlan/common/attachment/attachments';
import { text } from 'Morlan/mobile/common/Localization';
import { attachmentsLook } from 'Morlan/ux/configured/attachmentsLook';
import type { DataRecord } from 'framework/data/DataRecord';
import { Button, type ButtonConfig } from 'framework/ui/Button';
import './AttachmentsButton.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    attachmentsbutton: typeof AttachmentsButton;
  }
}

/**
 * Opens the documents of the record that it is given: an order, an activity or an earlier form. It says how many there
 * are and whether the device has them all. Without any it is hidden, and so is a bar in which nothing else can be seen.
 */
export class AttachmentsButton extends Button {
  static override readonly xtype: string = 'attachmentsbutton';

  constructor(config: Omit<ButtonConfig, 'record'> = {}) {
    super({ hidden: true, label: text('PhoneAttachmentsTitle'), ...config });
    this.addCls('m-attachments-button');
    this.keepUntilEnd(AttachmentManager.on('changed', () => this.#follow()));
  }

  override get record(): DataRecord | undefined {
    return super.record;
  }
  override set record(record: DataRecord | undefined) {
    super.record = record;
    this.#follow();
  }

  override recordChanged(): void {
    this.#follow();
  }

  #follow(): void {
    const attachments = this.record ? getAttachments(this.record) : [];
    this.hidden = !attachments.length;
    Object.assign(this, attachmentsLook(attachments));
  }
}
