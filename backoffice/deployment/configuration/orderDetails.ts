/*
 * Builds read-only pages from objects that map a label to a template, where the order of the keys
 * is the order of the rows. Shared sets of rows are spread into these objects, so a change to one
 * of them reaches every page that uses it. Most pages come from a small helper, and the page for
 * the whole order is written out because it also needs pick lists and repeating groups.
 */
import type { ConfigElement } from './element.ts';
import { code, groupRow, page, row } from './markup.ts';

/**
 * The type becomes the first part of the name, so 'MeterWork' is stored as MeterWork_Detail. It
 * sets no options, and the configuration then sends null for them.
 */
const details = (type: string, title: string, values: Record<string, string>): ConfigElement => ({
  obj: `${type}_Detail`,
  value: { details: [page(title, values)] },
});

/**
 * Spread first wherever it is used, so these rows lead the page. If a later key had the same
 * label, say Address, its value would replace this one but the row would keep its place here.
 */
const job = {
  Order: '{OrderNumber}',
  Job: '{JobDescription}',
  Address: '{AddressLine1}',
  District: '{AddressLine2}',
};

/**
 * Kept apart from the job rows so that other rows can come between the two.
 */
const times = { From: '{EarliestOnSiteAt}', Until: '{LatestOnSiteAt}' };

/** What a crew member asks for at the door, then the work, then what else is known. */
const visit = (work: Record<string, string>) => ({
  ...job,
  Access: '{AccessNotes}',
  "Customer's phone": '{CustomerPhone}',
  'Depends on a medical device': '{[Morlan.mobile.common.Utilities.updateCheckboxIcon(values.HasMedicalDevice)]}',
  ...work,
  ...times,
  Customer: '{CustomerName}',
  'Reported at': '{ReportedAt}',
});

/**
 * Only the page for the whole order shows the access code as text from this list. The visit pages
 * show AccessNotes under the same label.
 */
const ACCESS = 'PICKLIST_ACCESS';
const HAZARDS = 'PICKLIST_HAZARD';
const MEASURES = 'PICKLIST_MEASURE';

/** Where clients put the charts of the progress. */
const CHARTS = '<div id="m-activitiesprogresscharts"></div>';

/**
 * The groups are nested by name: the button within a hazard has the id Measures, but its name is
 * the full path SiteHazards.Measures, which is also the name of the second group. Both groups
 * stand side by side in one array, so that path is what links a measure to its hazard. The charts
 * element is passed as the last argument of page, which puts it after the closing tag of the
 * values.
 */
const order: ConfigElement = {
  obj: 'Order_Detail',
  op: { picklist: [ACCESS, HAZARDS, MEASURES] },
  value: {
    details: [
      page(
        'Job',
        {
          ...job,
          Access: code(ACCESS, 'AccessCode'),
          Notes: '{AccessNotes}',
          Hazards: '<button type="button" class="md-rg" id="SiteHazards">Show hazards</button>',
          ...times,
          Activities: '{NumberOfActivities}',
          'Last pole checked': '{LastPoleChecked}',
          Feeder: '{Feeder}',
        },
        CHARTS,
      ),
    ],
    repeatingGroup: [
      {
        name: 'SiteHazards',
        title: 'Hazards',
        header: groupRow(code(HAZARDS, 'HazardCode')),
        detail: [
          row('Hazard', code(HAZARDS, 'HazardCode')),
          row('Where', '{HazardPlace}'),
          row(
            'Measures',
            '<button type="button" class="md-rg" id="Measures" name="SiteHazards.Measures">Show measures</button>',
          ),
        ].join(''),
      },
      {
        name: 'SiteHazards.Measures',
        title: 'Measures',
        header: groupRow(code(MEASURES, 'MeasureCode')),
        detail: row('Measure', code(MEASURES, 'MeasureCode')) + row('Who', '{MeasureOwner}'),
      },
    ],
  },
};

/** What crews read about an order as a whole, about each type of activity, and about a switching order. */
export const orderDetails: ConfigElement[] = [
  order,
  details(
    'MeterWork',
    'Job',
    visit({ Meter: '{MeterNumber}', 'Where it is': '{MeterPlace}', 'Last reading': '{LastReading}' }),
  ),
  details('NetworkWork', 'Job', visit({ Equipment: '{Equipment}', Fault: '{FaultDescription}', Feeder: '{Feeder}' })),
  details('PoleInspection', 'Pole', {
    Pole: '{PoleNumber}',
    'Height (m)': '{PoleHeight}',
    'Last inspected': '{LastInspectedAt}',
    Feeder: '{Feeder}',
  }),
  details('TransformerService', 'Transformer', {
    Transformer: '{TransformerNumber}',
    'Rating (kVA)': '{TransformerRating}',
    Place: '{TransformerPlace}',
    Feeder: '{Feeder}',
  }),
  details('SwitchingStep', 'Step', { Order: '{OrderNumber}', Action: '{StepAction}', Device: '{StepDevice}' }),
  details('WorkOrderRecord', 'Switching order', {
    Step: '{JobDescription}',
    'Switching order': '{WorkOrderNumber}',
    Reason: '{SwitchingReason}',
    Feeder: '{Feeder}',
    ...times,
  }),
];
