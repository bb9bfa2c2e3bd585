import { getStore } from 'Mobile/store/getStore';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { FieldSelect } from 'Morlan/ux/FieldSelect';
import { followRecords } from 'framework/data/followRecords';
import type { Option } from 'framework/ui/ChoiceField';
import { html, type Markup } from 'framework/ui/markup';

/** What the host screen can be about: what is asked for, or what was said, of an order or in general. */
export interface HostTopic {
  kind: 'REQUEST' | 'RESPONSE';
  /** Empty for what is about no order. */
  orderNumber: string;
  value: string;
}

export const topicOf = (kind: HostTopic['kind'], orderNumber = ''): HostTopic => ({
  kind,
  orderNumber,
  value: `${kind}_${orderNumber}`,
});

const TITLES = { REQUEST: 'RequestListTitle', RESPONSE: 'ResponseListTitle' };

const titleOf = ({ kind, orderNumber }: HostTopic) => filledText(TITLES[kind], orderNumber || text('Global'));

/** Requests can be about the selected order, and responses about any that is on the device. */
function listTopics(): HostTopic[] {
  const orders = getStore('TaskDetailStore');
  const selected = orders.getSelectedOrderNumber();
  // The list hides an order that is completed, and still there is something to read about it.
  const numbers = new Set([
    ...orders.records.map(({ data }) => data.OrderNumber),
    ...getStore('HostResponseListStore').allRecords.map(({ data }) => data.OrderNumber),
  ]);
  for (const shown of ['', selected]) numbers.delete(shown!);
  return [
    ...['', ...(selected ? [selected] : [])].flatMap((order) => [
      topicOf('REQUEST', order),
      topicOf('RESPONSE', order),
    ]),
    ...Array.from(numbers, (orderNumber) => topicOf('RESPONSE', orderNumber)),
  ];
}

/** Chooses the topic of the host screen, and says about which there are responses to read. */
export class HostSelector extends FieldSelect {
  constructor() {
    super({ id: 'hostleftpaneselector' });
    const responses = getStore('HostResponseListStore');
    followRecords(responses, () => this.redrawOptions());
    responses.on('update', () => this.redrawOptions());
  }

  /** There is always one. */
  get topic(): HostTopic {
    return this.selection as HostTopic;
  }

  override showPicker(): void {
    this.options = listTopics();
    super.showPicker();
  }

  /** The options are only made to be looked at. */
  protected override findOption(value: unknown): Option | undefined {
    const [, kind, orderNumber] = /^(REQUEST|RESPONSE)_(.*)$/s.exec(String(value)) ?? [];
    return kind ? topicOf(kind as HostTopic['kind'], orderNumber) : undefined;
  }

  protected override displayValue(): string | undefined {
    return this.selection && titleOf(this.topic);
  }

  protected override drawOption(option: Option): Markup {
    const topic = option as HostTopic;
    const count = topic.kind === 'RESPONSE' ? HostResponseIOManager.unreadOrderResponseCount(topic.orderNumber) : 0;
    return html`${titleOf(topic)}${count > 0 && html`<span class="m-item-extra-info">${count}</span>`}`;
  }
}
