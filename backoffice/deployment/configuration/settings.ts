import type { ConfigElement } from './element.ts';

/** The records that forms and their rules fill, each with a namespace of its own in what clients send. */
const records = [
  'OrderRecord',
  'WorkOrderRecord',
  'UserRecord',
  'LogOnRecord',
  'LogOffRecord',
  'ReferRecord',
  'SuspendRecord',
  'UnavailableRecord',
  'TimesheetRecord',
  'Meter',
  'Repair',
  'Inspection',
  'Maintenance',
  'PoleCheck',
  'SubstationCheck',
  'Step',
  'JobReport',
  'SiteSafety',
  'MeterReading',
  'FollowUp',
  'WorkRequest',
  'PartRequest',
  'HeatPump',
  'Connection',
  'LoadCheck',
];

const features = {
  ResumeLogin: false,
  GpsDistanceInterval: 200,
  GpsTimeInterval: 300,
  Timesheet: {
    RoundingTime: 15,
    TSAutofillRoundedTimesOnAdd: true,
    ValidateOverlap: true,
    EnableSubmissionMessage: true,
    SubmissionMessage: 'You cannot change a timesheet once it is submitted. Do you want to submit it?',
  },
  HostValidation: { Retries: 2, TimeOutRetries: 1, TimeOutSeconds: 30 },
};

export const settings: ConfigElement[] = [
  { obj: 'ConfigVersion', value: '21.3' },
  { obj: 'features', value: features },
  // Apps that open when an order goes en route or on site. This deployment has none.
  { obj: 'ExternalInterface', value: { EnRouteURI: '', OnSiteURI: '' } },
  {
    obj: 'recordInfo',
    value: Object.fromEntries(
      records.map((name) => [name, { namespace: `http://tarnbridge.example/records/${name}` }]),
    ),
  },
];
