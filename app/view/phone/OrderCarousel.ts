import type { Order } from 'Mobile/model/TaskDetailModel';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { templateOf } from 'Morlan/ux/configured/templates';
import { Button } from 'framework/ui/Button';
import { Carousel, type CarouselConfig } from 'framework/ui/Carousel';
import './TaskDetailsPane.css';

/** One order as in its list. A swipe or an arrow key leads to the next, a tap opens it. */
export class OrderCarousel extends Carousel {
  constructor(config: CarouselConfig) {
    super({ ...config, indicator: false });
  }

  /** The order that shows. */
  get order(): Order | undefined {
    return this.activeItem?.record as Order | undefined;
  }

  /** Shows an order, between those that a swipe leads to. */
  showOrder(order: Order, { before, after }: { before?: Order | undefined; after?: Order | undefined }): void {
    const page = this.activeItem ?? this.add(drawOrder(order));
    page.record = order;
    for (const other of this.cards) if (other !== page) this.remove(other, { destroy: true });
    if (before) this.insert(0, drawOrder(before));
    if (after) this.add(drawOrder(after));
  }
}

const drawOrder = (record: Order) =>
  new Button({
    ui: 'plain',
    cls: 'm-tasksummary m-tasksummary-disclose m-top-bar',
    template: templateOf(getConfigValue('TaskList', '{OrderNumber}') ?? ''),
    record,
  });
