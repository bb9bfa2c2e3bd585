/*
 * Lays out the host screen: on the left the topic selector above two lists, on the right the
 * details of a response or a request. Both sides are card layouts and nothing here switches them,
 * so whoever reacts to a new topic has to turn both to the same kind. The request side has a bar
 * with the photo buttons and the send button. That bar starts hidden and its buttons disabled, so
 * showing it is not enough to make them work.
 */
import type { HostRequestListData } from 'Mobile/model/HostRequestListModel';
import type { HostResponseListData } from 'Mobile/model/HostResponseListModel';
import { getStore } from 'Mobile/store/getStore';
import { hostResponseRow } from 'Mobile/view/hostResponseRow';
import { photoButtons } from 'Mobile/view/photoButtons';
import { text } from 'Morlan/mobile/common/Localization';
import { genDetailPanelConfigWithMsg } from 'Morlan/ux/configured/panels';
import { StoreView } from 'framework/data/StoreView';
import { Container } from 'framework/ui/Container';
import type { List } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import { HostSelector } from './HostSelector';
import './HostContainer.css';

declare module 'framework/ui/ids' {
  interface Ids {
    /**
     * `HostSelector` sets this id itself. The `kind` of its `topic` tells which list and which
     * details belong on screen.
     */
    hostleftpaneselector: HostSelector;
    hostlistpane: Container;
    hostrequestlist: List<HostRequestListData>;
    /**
     * Reads a `StoreView` over the response store, while the request list reads its store
     * directly. `HostSelector` uses the same response store for its topics, so narrow the view for
     * this list, not the store.
     */
    hostresponselist: List<HostResponseListData>;
    /**
     * Its cards stand in the opposite order to those of `hostlistpane`: here the responses come
     * first, there the requests. Pick cards by id, since one index would give a list and details
     * that don't match.
     */
    hostformcontainer: Container;
  }
}

/** The requests that the crew can make, or the responses that it has got, and one of them beside the list. */
export class HostContainer extends Container {
  /**
   * The photo buttons are fetched before `super` because they go among its items. Each call of
   * `photoButtons` makes new configs, so these are not shared with another pane that has the same
   * buttons.
   */
  constructor() {
    const { camera, album, photos } = photoButtons();
    super({
      layout: 'hbox',
      items: [
        {
          xtype: 'container',
          cls: 'm-left-pane',
          layout: 'vbox',
          items: [
            { xtype: 'container', cls: 'm-host-selector', items: [new HostSelector()] },
            {
              xtype: 'container',
              id: 'hostlistpane',
              layout: 'card',
              flex: 1,
              items: [
                {
                  xtype: 'list',
                  id: 'hostrequestlist',
                  store: getStore('HostRequestListStore'),
                  rowTemplate: ({ extName }) => html`${extName}`,
                },
                {
                  xtype: 'list',
                  id: 'hostresponselist',
                  store: new StoreView({ source: getStore('HostResponseListStore') }),
                  rowTemplate: hostResponseRow,
                  emptyText: text('NothingToShow'),
                },
              ],
            },
          ],
        },
        {
          xtype: 'container',
          id: 'hostformcontainer',
          layout: 'card',
          flex: 1,
          items: [
            {
              xtype: 'container',
              id: 'hostresponsecontainer',
              cls: 'm-panel-taskdetails',
              layout: 'card',
              items: genDetailPanelConfigWithMsg(text('HREnterGuideMsg')).details,
            },
            {
              xtype: 'container',
              id: 'hostrequestcontainer',
              cls: 'm-panel-taskdetails',
              layout: 'card',
              items: [
                {
                  xtype: 'toolbar',
                  itemId: 'hostrequestbar',
                  cls: 'm-host-request-bar',
                  docked: 'top',
                  pack: 'end',
                  hidden: true,
                  items: [
                    camera,
                    album,
                    photos,
                    {
                      xtype: 'button',
                      itemId: 'btnhostsubmit',
                      ui: 'hero',
                      iconCls: 'kep-icon-message-out',
                      text: text('ButtonSend'),
                      disabled: true,
                    },
                  ],
                },
                ...genDetailPanelConfigWithMsg(text('HostRequestEnterGuideMsg')).details,
              ],
            },
          ],
        },
      ],
    });
  }
}
