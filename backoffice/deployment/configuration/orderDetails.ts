import type { ConfigElement, Item } from './element.ts';
import { code, groupRow, row } from './markup.ts';

/** A page of values with their labels. Rows without a value don't show. */
export const page = (title: string, values: Record<string, string>, more = ''): Item => ({
  xtype: 'container',
  cls: 'm-detail',
  scrollable: 'vertical',
  template: `<h2>${title}</h2>${Object.entries(values)
    .map(([label, value]) => row(label, value))
    .join('')}${more}`,
});

const details = (type: string, ...pages: Item[]): ConfigElement => ({
  obj: `${type}_Detail`,
  value: { details: [{ xtype: 'carousel', items: pages }] },
});

const job = {
  Order: '{OrderNumber}',
  Job: '{JobDescription}',
  Address: '{AddressLine1}',
  District: '{AddressLine2}',
  From: '{EarliestOnSiteAt}',
  Until: '{LatestOnSiteAt}',
};

const customer = page('Customer', {
  Name: '{CustomerName}',
  Phone: '{CustomerPhone}',
  'Reported at': '{ReportedAt}',
  Access: '{AccessNotes}',
  'Depends on a medical device': '{[Morlan.mobile.common.Utilities.updateCheckboxIcon(values.HasMedicalDevice)]}',
});

const ACCESS = 'PICKLIST_ACCESS';
const HAZARDS = 'PICKLIST_HAZARD';
const MEASURES = 'PICKLIST_MEASURE';

/** Where clients put the charts of the progress. */
const CHARTS = '<div id="m-activitiesprogresscharts"></div>';

const order: ConfigElement = {
  obj: 'Order_Detail',
  op: { picklist: [ACCESS, HAZARDS, MEASURES] },
  value: {
    details: [
      {
        xtype: 'carousel',
        items: [
          page(
            'Job',
            {
              ...job,
              Activities: '{NumberOfActivities}',
              'Last pole checked': '{LastPoleChecked}',
              Feeder: '{Feeder}',
              Access: code(ACCESS, 'AccessCode'),
              Notes: '{AccessNotes}',
              Hazards: '<button type="button" class="md-rg" id="SiteHazards">Show hazards</button>',
            },
            CHARTS,
          ),
        ],
      },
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
    page('Job', { ...job, Meter: '{MeterNumber}', 'Where it is': '{MeterPlace}', 'Last reading': '{LastReading}' }),
    customer,
  ),
  details(
    'NetworkWork',
    page('Job', { ...job, Equipment: '{Equipment}', Fault: '{FaultDescription}', Feeder: '{Feeder}' }),
    customer,
  ),
  details(
    'PoleInspection',
    page('Pole', {
      Pole: '{PoleNumber}',
      'Height (m)': '{PoleHeight}',
      'Last inspected': '{LastInspectedAt}',
      Feeder: '{Feeder}',
    }),
  ),
  details(
    'TransformerService',
    page('Transformer', {
      Transformer: '{TransformerNumber}',
      'Rating (kVA)': '{TransformerRating}',
      Place: '{TransformerPlace}',
      Feeder: '{Feeder}',
    }),
  ),
  details('SwitchingStep', page('Step', { Order: '{OrderNumber}', Action: '{StepAction}', Device: '{StepDevice}' })),
  details(
    'WorkOrderRecord',
    page('Switching order', {
      'Switching order': '{WorkOrderNumber}',
      Reason: '{SwitchingReason}',
      Feeder: '{Feeder}',
      From: '{EarliestOnSiteAt}',
      Until: '{LatestOnSiteAt}',
    }),
  ),
];
