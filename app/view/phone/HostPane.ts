/*
 * Builds the phone's host screen as three cards: a main one with a tab for requests and a tab for
 * responses, one for a single request and one for a single response. The request list takes its
 * store as it is, while the responses pass through a `StoreView` that groups them by order. Both
 * detail cards start with their bars but no content. Whoever holds the pane fills them, switches
 * the cards and handles the taps, finding the parts by id.
 */
import type { HostRequestListData } from 'Mobile/model/HostRequestListModel';
import type { HostResponseListData } from 'Mobile/model/HostResponseListModel';
import { getStore } from 'Mobile/store/getStore';
import { hostResponseRow } from 'Mobile/view/hostResponseRow';
import { photoButtons } from 'Mobile/view/photoButtons';
import { text } from 'Morlan/mobile/common/Localization';
import type { FieldSelect } from 'Morlan/ux/FieldSelect';
import type { Grouper } from 'framework/data/StoreBase';
import { StoreView } from 'framework/data/StoreView';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';
import type { List, ListConfig } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import type { TabPanel } from 'framework/ui/TabPanel';
import type { TitleBar, TitleBarConfig } from 'framework/ui/TitleBar';
import { backButton } from './backButton';
import { orderBar } from './orderBar';
import './HostPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    hostPane: HostPane;
    hostMainContainer: Container;
    closeHostButton: Button;
    refreshHostButton: Button;
    hostTabPanel: TabPanel;
    /**
     * Its placeholder is the same text, `Global`, that heads the responses about no order.
     */
    selectOrderField: FieldSelect;
    hostRequestList: List<HostRequestListData>;
    /**
     * Its tab has a class for a badge but no badge text yet, so a count has to be set later.
     */
    hostResponseTabPanel: Container;
    hostResponseList: List<HostResponseListData>;
    /**
     * This bar is made without a title, as that depends on the request that is opened. The bar for
     * responses has a fixed one.
     */
    hostRequestTitle: TitleBar;
    /**
     * The item id stands twice, once on each detail card. A search has to start from the card that
     * is meant, or reckon with both.
     */
    backToHostButton: Button;
  }
}

/** By order. What is about none comes first. */
const grouper: Grouper<HostResponseListData> = {
  // Order numbers '', '1001' and '1002' give three groups, the first headed by the text for
  // `Global`.
  group: ({ data }) => data.OrderNumber || text('Global'),
  // An empty string is less than any other, which is what puts the responses about no order first.
  // Strings compare character by character, so '10' comes before '9'.
  compare: (a, b) => (a.data.OrderNumber < b.data.OrderNumber ? -1 : 1),
};

/** The requests that the crew can make and the responses that it has got, or one of them, on the phone's whole screen. */
export class HostPane extends Container {
  constructor() {
    // One call supplies all three items for the toolbar of the request card: camera and album
    // stand before the Send button, photos after it. It may run before `super` because it doesn't
    // touch `this`.
    const { camera, album, photos } = photoButtons();
    // Send starts disabled, so it has to be enabled once a request is ready to go.
    super({
      id: 'hostPane',
      layout: 'card',
      items: [
        {
          xtype: 'container',
          id: 'hostMainContainer',
          cls: 'm-tasklistpanel',
          layout: 'fit',
          items: [
            {
              xtype: 'titlebar',
              docked: 'top',
              title: text('Host'),
              items: [
                backButton({ itemId: 'closeHostButton', iconCls: 'kep-icon-down_chevron' }),
                {
                  xtype: 'button',
                  itemId: 'refreshHostButton',
                  docked: 'right',
                  iconCls: 'kep-icon-refresh-01',
                  label: text('RefreshJobs'),
                },
              ],
            },
            {
              xtype: 'tabpanel',
              id: 'hostTabPanel',
              items: [
                {
                  xtype: 'container',
                  layout: 'vbox',
                  tab: { text: text('HostRequestTabTitle') },
                  items: [
                    {
                      xtype: 'fieldselect',
                      id: 'selectOrderField',
                      cls: 'm-host-order',
                      label: text('HostRequestSelectOrder'),
                      placeholder: text('Global'),
                    },
                    list('hostRequestList', {
                      store: getStore('HostRequestListStore'),
                      rowTemplate: ({ extName }) => html`<b>${extName}</b>`,
                      flex: 1,
                    }),
                  ],
                },
                {
                  xtype: 'container',
                  id: 'hostResponseTabPanel',
                  layout: 'fit',
                  tab: { text: text('HostResponseTabTitle'), badgeCls: 'm-jobcount-badge' },
                  items: [
                    list('hostResponseList', {
                      store: new StoreView({ source: getStore('HostResponseListStore'), grouper }),
                      rowTemplate: hostResponseRow,
                      emptyText: text('NothingToShow'),
                      grouped: true,
                      pinHeaders: false,
                    }),
                  ],
                },
              ],
            },
          ],
        },
        {
          xtype: 'container',
          id: 'hostrequestcontainer',
          layout: 'card',
          items: [
            titleBar({ itemId: 'hostRequestTitle' }),
            {
              xtype: 'toolbar',
              itemId: 'hostrequestbar',
              docked: 'bottom',
              cls: 'm-action-toolbar',
              pack: 'center',
              items: [
                camera,
                album,
                {
                  xtype: 'button',
                  itemId: 'btnhostsubmit',
                  cls: 'm-action-button',
                  ui: 'hero',
                  width: '100%',
                  text: text('ButtonSend'),
                  disabled: true,
                },
                photos,
              ],
            },
          ],
        },
        {
          xtype: 'container',
          id: 'hostresponsecontainer',
          cls: 'm-phone-panel-details-form',
          layout: 'card',
          items: [titleBar({ title: text('HostResponseDetailTitle') })],
        },
      ],
    });
  }
}

/**
 * What both lists share; `config` is spread last, so a list can still override it. The constructor
 * uses this constant although it stands below the class, which works because no pane is made until
 * the module has been evaluated. Creating one while the module loads, above this line, would
 * throw.
 */
const list = (id: string, config: ListConfig): ItemConfig => ({
  xtype: 'list',
  id,
  selectable: false,
  disclosure: true,
  ...config,
});

/** Leads back to the lists. */
const titleBar = (config: TitleBarConfig): ItemConfig =>
  orderBar({ ...config, items: [backButton({ itemId: 'backToHostButton' })] });
