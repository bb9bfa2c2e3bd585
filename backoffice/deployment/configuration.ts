import { hash } from 'node:crypto';
import type { ConfigElement } from './configuration/element.ts';
import { jobReport } from './configuration/jobReport.ts';
import { lists } from './configuration/lists.ts';
import { orderDetails } from './configuration/orderDetails.ts';
import { reasonForms } from './configuration/reasonForms.ts';
import { recordLayouts } from './configuration/recordLayouts.ts';
import { settings } from './configuration/settings.ts';
import { signOnForms } from './configuration/signOnForms.ts';
import { texts } from './configuration/texts.ts';
import { timesheet } from './configuration/timesheet.ts';
import { workRequest } from './configuration/workRequest.ts';

const elements: ConfigElement[] = [
  ...settings,
  ...texts,
  ...recordLayouts,
  ...lists,
  ...orderDetails,
  ...reasonForms,
  ...signOnForms,
  ...jobReport,
  ...timesheet,
  ...workRequest,
];

/** Another one with every change of the configuration, so that clients fetch it again. */
export const deployId = hash('sha256', JSON.stringify(elements)).slice(0, 8);

/** What makes the clients those of this deployment: records, lists, forms, texts, settings. */
export const configuration = [{ obj: 'DeployID', value: deployId }, ...elements].map(
  ({ obj, op = null, value }: ConfigElement) => ({ obj, op, value }),
);
