/*
 * Draws one row of the forms checklist from its record. The constructor builds four fixed
 * children, and #show then fills them; it runs at the end of construction and again on
 * recordChanged. The title and icon are worked out by titleOf and iconOf, the sending times by the
 * template drawSends. Selection stands apart from the record: the owning list sets it through the
 * selected setter, and #show leaves it alone.
 */
import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import { hvStatus } from 'Mobile/model/TaskUpdateModel';
import { isNotStored } from 'Mobile/view/isNotStored';
import { sendingTimes } from 'Mobile/view/sendingTimes';
import { text } from 'Morlan/mobile/common/Localization';
import { formRequiresHV } from 'Morlan/mobile/logic/host/validationState';
import { getUnsubmittedUpdateRecord } from 'Morlan/mobile/logic/update/records';
import type { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import { Container, type ContainerConfig, type ContainerEvents } from 'framework/ui/Container';
import type { Label } from 'framework/ui/Label';
import { html, type Markup } from 'framework/ui/markup';
import './SubmittedUpdateItem.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    /**
     * The key has to equal the static xtype of the class, since that is the name by which a
     * configuration asks for this item.
     */
    submittedUpdateItem: typeof SubmittedUpdateItem;
  }
}

declare module 'framework/ui/ids' {
  interface Ids {
    submitupdateitem: SubmittedUpdateItem;
    updateformbtn: Button;
    draftitemlabel: Label;
    notstoreditemlabel: Label;
    submitteditemlist: Component;
  }
}

/**
 * Icon by the host's last verdict. The key none stands in where no verdict is recorded.
 */
const HOST_MARKS = {
  none: 'kep-icon-host-validate-pending',
  [hvStatus.PASS]: 'kep-icon-host-validate-pass',
  [hvStatus.FAILED]: 'kep-icon-host-validate-fail',
};

const SELECTED = 'm-submitted-update-form-btn-selected';

/** A form that the work asks for: a button that opens it, whether it has changed and is stored, and when it was sent. */
export class SubmittedUpdateItem extends Container {
  /**
   * With declare this stays a type. A plain field could be set to undefined once super() has
   * returned, over whatever the base class had put there.
   */
  declare readonly events: ContainerEvents<this> & {
    /** The crew member wants to fill this form in. */
    loadSelectedUpdateForm: [item: SubmittedUpdateItem, formName: string];
  };
  static override readonly xtype: string = 'submittedUpdateItem';

  /**
   * The given config is spread first, so the cls and items below win over any that a caller
   * passes.
   */
  constructor(config: ContainerConfig = {}) {
    super({
      ...config,
      cls: 'm-submitted-update',
      items: [
        { xtype: 'button', itemId: 'updateformbtn', cls: 'm-submitted-update-form-btn', ui: 'plain', iconLast: true },
        { xtype: 'label', itemId: 'draftitemlabel', cls: 'm-submitted-update-draft', text: text('DraftTitle') },
        {
          xtype: 'label',
          itemId: 'notstoreditemlabel',
          cls: 'm-submitted-update-notstored',
          text: text('NotStoredYet'),
        },
        { xtype: 'component', itemId: 'submitteditemlist', template: drawSends },
      ],
    });
    // Draws a record that came with the config. Without one, #show returns at once and the
    // children keep their initial state.
    this.#show();
  }

  /** Is this the form that is open? */
  set selected(selected: boolean) {
    const button = this.down('#updateformbtn')!;
    button.toggleCls(SELECTED, selected);
    // The attribute takes a string, so false is written out as 'false'.
    button.element.ariaCurrent = String(selected);
  }

  override recordChanged(): void {
    this.#show();
  }

  #show(): void {
    // The children looked up below are taken to exist, which holds for an item that isn't
    // destroyed.
    if (!this.record || this.isDestroyed) return;
    const data = this.record.data as SubmittedUpdateData;
    // The title depends on a second record, the unsubmitted update that titleOf looks up, so the
    // host's mark is as of the last #show.
    Object.assign(this.down('#updateformbtn')!, { text: titleOf(data), iconCls: iconOf(data) });
    this.down('#draftitemlabel')!.hidden = !data.IsDraft;
    this.down('#notstoreditemlabel')!.hidden = !isNotStored(this.record);
    this.down('#submitteditemlist')!.data = data.SubmittedData;
  }
}

/**
 * A send outweighs the duty to send: a mandatory form with one entry in SubmittedData gets the
 * approve icon, with none the issue icon. An optional form without sends gets no icon.
 */
function iconOf({ IsMandatory, SubmittedData }: SubmittedUpdateData): string {
  if (SubmittedData.length) return 'kep-icon-approve';
  return IsMandatory ? 'kep-icon-activity-issue' : '';
}

/** With it stands what the host last said of the form that the crew works on, if it has a say. */
function titleOf({ FormTitle, OrderNumber, ActivityNumber, FormName }: SubmittedUpdateData): string | Markup {
  // Without host validation the title stays a plain string, and no update is looked up.
  if (!formRequiresHV(FormName)) return FormTitle;
  const update = getUnsubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName);
  // With no unsubmitted update both values are undefined, which leads to the pending mark below.
  const { Validating, LastHostValidationStatus } = update?.data ?? {};
  // A running validation goes before the last verdict: a form that passed earlier shows the
  // spinner while it is validated again.
  const mark = Validating
    ? html`<progress class="ui-spinner m-hvstatus" aria-label="${text('SignHostValidating')}"></progress>`
    : html`<span class="ui-icon m-hvstatus ${HOST_MARKS[LastHostValidationStatus ?? 'none']}"></span>`;
  return html`<span class="m-submitted-update-title">${FormTitle}</span>${mark}`;
}

/**
 * The parameter is optional because the component is created without data, which #show sets later.
 */
const drawSends = (sends?: SubmittedUpdateData['SubmittedData']) =>
  html`${sendingTimes(sends).map((time) => html`<div class="m-submitted-update-time">${time}</div>`)}`;
