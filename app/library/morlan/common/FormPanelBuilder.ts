import type { FormConfig } from 'Morlan/mobile/common/config/ConfigValues';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { Logger } from 'Morlan/mobile/common/Logger';
import { templateOf } from 'Morlan/ux/configured/templates';
import type { DataRecord } from 'framework/data/DataRecord';
import { Carousel } from 'framework/ui/Carousel';
import { Component } from 'framework/ui/Component';
import { Container } from 'framework/ui/Container';
import type { Item } from 'framework/ui/factory';

/** Makes screens of the forms that the deployment has configured. */
export const FormPanelBuilder = new (class FormPanelBuilder {
  /**
   * Shows a record in the form's card, on its first page. A card is made when it is first needed and stays in its
   * container.
   */
  buildDetailContainer(
    container: Container,
    formName: string,
    record: DataRecord | undefined,
    form: FormConfig | undefined,
    cacheName: string,
  ): void {
    if (!form?.details) {
      Logger.error(`Cannot find form definition for ${formName}`);
      return;
    }
    const card = FormIndexCache.get<Component>(cacheName, formName) ?? addCard(container, form.details);
    FormIndexCache.add(cacheName, formName, card);
    container.activeItem = card;
    if (card instanceof Carousel) card.activeIndex = 0;
    for (const page of card instanceof Carousel ? card.items : [card]) {
      page.record = record;
      if (page instanceof Container) page.scrollToTop();
    }
  }
})();

function addCard(container: Container, details: readonly Item[]): Component {
  const card = container.add(...details.map(withTemplates))!;
  if (card instanceof Carousel) {
    // A finger that draws a selection doesn't turn the page.
    const lock = () => {
      card.locked = !document.getSelection()?.isCollapsed;
    };
    card.element.addEventListener('pointerdown', lock, { capture: true });
  }
  return card;
}

/** The configuration has the texts of templates, from which components are drawn by functions. */
function withTemplates(item: Item): Item {
  if (item instanceof Component) return item;
  const { template, items, ...settings }: { template?: unknown; items?: Item[] } & Item = item as any;
  return {
    ...settings,
    ...(typeof template === 'string' && { template: templateOf(template) }),
    ...(items && { items: items.map(withTemplates) }),
  } as Item;
}
