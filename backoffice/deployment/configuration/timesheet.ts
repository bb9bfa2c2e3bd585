/*
 * Configures the overview of time entries and the form for a single one. Both use field names from
 * `TimesheetEntryModel` in `recordLayouts.ts`, so a rename there has to reach the columns and the
 * items here.
 */
import type { ConfigElement } from './element.ts';
import { choice, fieldset, notes, number } from './fields.ts';

const ENTRY_TYPES = 'PICKLIST_TIME_ENTRY_TYPE';

/**
 * Grid and form show the rounded times, not the actual ones that the model also has. The duration
 * is read-only in the form. Renderers are given by name in strings, so the type checker does not
 * notice a misspelt one.
 */
export const timesheet: ConfigElement[] = [
  {
    obj: 'timesheetSummary',
    value: {
      columns: [
        { dataIndex: 'TimeEntryType', text: 'Type', width: 100 },
        {
          dataIndex: 'RoundedStartDateTime',
          text: 'Start',
          width: 120,
          renderer: 'Morlan.common.DateTimeUtil.gridDateTimeRenderer',
        },
        {
          dataIndex: 'RoundedEndDateTime',
          text: 'End',
          width: 120,
          renderer: 'Morlan.common.DateTimeUtil.gridDateTimeRenderer',
        },
        {
          dataIndex: 'TimeEntryDuration',
          text: 'Time',
          width: 80,
          renderer: 'Morlan.common.DateTimeUtil.gridDurationRenderer',
        },
        { dataIndex: 'OrderNumber', text: 'Order', width: 120 },
      ],
    },
  },
  {
    obj: 'Timesheet',
    op: { title: 'Time entry', picklist: [ENTRY_TYPES] },
    value: {
      formPanel: [
        fieldset(
          choice('TimeEntryType', 'Type', ENTRY_TYPES),
          { xtype: 'datetimepickerfield', name: 'RoundedStartDateTime', label: 'Start' },
          { xtype: 'datetimepickerfield', name: 'RoundedEndDateTime', label: 'End' },
          { ...number('TimeEntryDuration', 'Minutes'), readOnly: true },
          { xtype: 'textfield', name: 'OrderNumber', label: 'Order' },
          notes('TimeEntryNotes'),
        ),
      ],
    },
  },
];
