/*
 * Shows the self-dispatch store as a list that loads further pages, under a label that says how it
 * is sorted. The label is docked, so it stays in place while the list scrolls.
 */
import type { MapSelfDispatchTaskData } from 'Mobile/model/MapSelfDispatchTaskModel';
import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';
import { SelfDispatch } from 'Morlan/mobile/logic/SelfDispatch';
import { getTemplateForSelfDispatch } from 'Morlan/ux/configured/templates';
import { Container } from 'framework/ui/Container';
import type { List } from 'framework/ui/List';
import './SelfDispatchPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    /**
     * Pages by itself, so its store may hold just the first part of a longer result.
     */
    selfDispatchList: List<MapSelfDispatchTaskData>;
  }
}

/** The orders that the crew could take, as far as it has searched for them. */
export class SelfDispatchPane extends Container {
  /**
   * The sorting text is built once, here; after a change of order the label has to be given a new
   * one.
   */
  constructor() {
    super({
      cls: 'm-selfDispatch',
      layout: 'fit',
      items: [
        {
          xtype: 'label',
          id: 'selfDispatchSortedByLabel',
          cls: 'm-selfDispatchSortedBy',
          docked: 'top',
          text: SelfDispatch.buildSortedByString(),
        },
        {
          xtype: 'list',
          id: 'selfDispatchList',
          cls: 'm-selfDispatchList',
          store: getStore('MapSelfDispatchTaskViewStore'),
          rowTemplate: getTemplateForSelfDispatch(),
          loadMoreText: text('LoadMoreText'),
          autoPaging: true,
        },
      ],
    });
  }
}
