import { getConfigValue } from 'Morlan/mobile/common/config/access';
import type { FormConfig } from 'Morlan/mobile/common/config/ConfigValues';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { genDetailPanelConfigWithMsg } from 'Morlan/ux/configured/panels';
import { toItem } from 'Morlan/ux/configured/toItem';
import { type FormBinding, InputForm } from 'Morlan/ux/InputForm';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import type { DataRecord } from 'framework/data/DataRecord';
import { Carousel } from 'framework/ui/Carousel';
import type { Component } from 'framework/ui/Component';
import { Container, type ContainerConfig } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';

export interface InputFormSettings extends Omit<FormBinding, 'record'> {
  /** The settings of the panel, with the form's items in it. */
  panel: ItemConfig;
  /** The panel that was built for this form before: it is used again, with the items that it has. */
  built?: InputForm;
  record: DataRecord | undefined;
}

/** Makes screens of the forms that the deployment has configured. */
export const FormPanelBuilder = new (class FormPanelBuilder {
  /** Shows a record in a form to be filled in, on its first page. The form's pick lists have to be loaded by now. */
  buildInputFormPanel({ panel, built, record, ...binding }: InputFormSettings): InputForm | undefined {
    if (!record) {
      Logger.error('Input record is undefined.');
      return undefined;
    }
    const form = built ?? new InputForm(toItem(panel) as ContainerConfig);
    form.bind({ ...binding, record });
    form.scrollToTop();
    const pages = form.down('carousel');
    if (pages) turnToStart(pages);
    return form;
  }

  /**
   * Shows a record in the form's card, on its first page. A card is made when it is first needed and stays in its
   * container. Where the deployment has no such form, or one without content, the card has this message.
   */
  buildDetailContainer(
    container: Container,
    formName: string,
    record: DataRecord | undefined,
    cacheName: string,
    message = text('NoConfigGuideMsg'),
  ): void {
    const configured = getConfigValue(formName);
    const hasContent = !!configured?.details?.length;
    if (configured && !hasContent) Logger.error(`Cannot find form definition for ${formName}`);
    const form = hasContent ? configured : genDetailPanelConfigWithMsg(message);
    const card = FormIndexCache.get<Component>(cacheName, formName) ?? addCard(container, form);
    FormIndexCache.add(cacheName, formName, card);
    container.activeItem = card;
    for (const page of pagesOf(card)) page.record = record;
    turnToStart(card);
  }
})();

const pagesOf = (card: Component) => (card instanceof Carousel ? card.items : [card]);

/** Shows the first page, and of each page its top. */
function turnToStart(card: Component): void {
  if (card instanceof Carousel) card.activeIndex = 0;
  for (const page of pagesOf(card)) {
    if (page instanceof Container) page.scrollToTop();
  }
}

function addCard(container: Container, { details, repeatingGroup }: FormConfig): Component {
  const card = container.add(...details!.map(toItem))!;
  card.on('tap', (_, { target }) => {
    const button = target.closest('.md-rg');
    if (!button) return;
    Logic.showRepeatingGroupPane(repeatingGroup);
    Logic.showRepeatingGroupList(button.id, pagesOf(card)[0]?.record?.get(button.id), true);
  });
  if (card instanceof Carousel) {
    // A finger that draws a selection doesn't turn the page.
    const lock = () => {
      card.locked = !document.getSelection()?.isCollapsed;
    };
    card.element.addEventListener('pointerdown', lock, { capture: true });
  }
  return card;
}
