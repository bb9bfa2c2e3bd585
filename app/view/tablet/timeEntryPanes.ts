/*
 * Produces the two panes for editing time entries, a grid with its actions and a form for one
 * entry, as plain items that a container can spread into its own. The columns come from the
 * configuration timesheetSummary, behind a fixed first column that marks entries with errors or
 * warnings. Every id but those of the caller's own items and the configured detail panel is
 * derived from name.
 */
import { type TimesheetEntryData, VAL_RESULT } from 'Mobile/model/TimesheetEntryModel';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import { genDetailPanelConfigWithMsg } from 'Morlan/ux/configured/panels';
import type { StoreBase } from 'framework/data/StoreBase';
import type { ButtonConfig } from 'framework/ui/Button';
import type { Item } from 'framework/ui/factory';
import { Grid, type GridColumn } from 'framework/ui/Grid';
import { html, Markup } from 'framework/ui/markup';
import './timeEntryPanes.css';

/**
 * The two names keep the ids apart, so both sets of panes can exist at once: timesheet gives
 * timesheetentrylist, inlinetimesheet gives inlinetimesheetentrylist.
 */
interface PanesConfig {
  /** The ids begin with it. */
  name: 'timesheet' | 'inlinetimesheet';
  /**
   * Passed to the grid as it is, without a view or filter in between.
   */
  store: StoreBase<TimesheetEntryData>;
  /** Stands over all else. */
  top?: Item;
  /** Stands over the entries. */
  info: string;
  /** What can be done with all entries. */
  actions: ButtonConfig[];
}

/**
 * These are bit flags: an entry can carry several at a time in one number, which is why they are
 * joined with | and tested with &.
 */
const { ERROR, OVERLAP, WARNING } = VAL_RESULT;

/** The first that an entry has shows. */
const MARKS = [
  { bits: ERROR | OVERLAP, cls: 'tov-ts-grid-val-error', label: 'ErrorHeader' },
  { bits: WARNING, cls: 'tov-ts-grid-val-warn', label: 'WarningHeader' },
];

const MARK_COLUMN: GridColumn = {
  field: 'TsValError',
  width: 40,
  draw(marks: number) {
    // The order of MARKS decides: an entry with both WARNING and OVERLAP matches the first line
    // and gets the error mark. With no bit set nothing is found, and the cell stays empty.
    const shown = MARKS.find(({ bits }) => marks & bits);
    return shown ? html`<span class="ui-icon ${shown.cls}" role="img" aria-label="${text(shown.label)}"></span>` : '';
  },
};

/** What the configuration can have a column drawn by, whatever it says before the name. */
const RENDERERS: { [name: string]: GridColumn['draw'] } = {
  // The result is wrapped in Markup so that the grid takes it as markup and not as text.
  gridDateTimeRenderer: (value) => new Markup(DateTimeUtil.gridDateTimeRenderer(value)),
  gridDurationRenderer: DateTimeUtil.gridDurationRenderer,
};

/**
 * Keeps what follows the last dot. For 'a.b.gridDurationRenderer' the last dot is at 3, so the
 * slice starts at 4; without a dot lastIndexOf gives -1 and the slice starts at 0, the whole name.
 * A missing name finds no renderer, and draw is undefined.
 */
const rendererOf = (name = ''): GridColumn['draw'] => RENDERERS[name.slice(name.lastIndexOf('.') + 1)];

/**
 * Reads the configuration at each call; if it is absent, the mark column stands alone. A width of
 * '120px' becomes 120, while a missing one parses to NaN and 0 is falsy, so both become 100.
 * Inside the map, text is the configured heading, not the imported function.
 */
const columns = (): GridColumn[] => [
  MARK_COLUMN,
  ...(getConfigValue('timesheetSummary')?.columns ?? []).map(({ dataIndex, text, width, renderer }) => ({
    field: dataIndex,
    text,
    width: Number.parseFloat(`${width}`) || 100,
    draw: rendererOf(renderer),
  })),
];

/** Time entries at the left, and the form of the selected one at the right. */
export const timeEntryPanes = ({ name, store, top, info, actions }: PanesConfig): Item[] => [
  {
    xtype: 'container',
    id: `${name}leftpane`,
    cls: 'm-ts-left-pane',
    layout: 'fit',
    items: [
      ...(top ? [top] : []),
      { xtype: 'label', id: `${name}info`, docked: 'top', cls: 'm-ts-info', text: info },
      new Grid({ id: `${name}entrylist`, store, columns: columns() }),
      {
        xtype: 'toolbar',
        docked: 'bottom',
        pack: 'center',
        items: [
          { xtype: 'container', cls: 'ui-equal', items: actions.map((action) => ({ xtype: 'button', ...action })) },
          {
            xtype: 'button',
            id: `btn${name}addentry`,
            docked: 'right',
            ui: 'secondary',
            iconCls: 'kep-icon-plus-sign',
            text: text('ButtonNew'),
          },
        ],
      },
    ],
  },
  {
    xtype: 'container',
    id: `${name}rightpane`,
    cls: 'kep-entry-form',
    layout: 'card',
    items: [
      {
        xtype: 'container',
        id: `${name}toprighttoolbar`,
        docked: 'top',
        cls: 'm-ts-bar',
        layout: 'hbox',
        pack: 'end',
        hidden: true,
        items: [{ xtype: 'button', id: `btn${name}delentry`, ui: 'secondary', text: text('ButtonDelete') }],
      },
      ...genDetailPanelConfigWithMsg('', 'tsPanelMsg').details,
    ],
  },
];
