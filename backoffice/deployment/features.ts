/** The optional features that this deployment offers its clients. */
export const features = [
  'DisableOrderGPSEstimate',
  'HostValidation',
  'SelfDispatch',
  'SendUserDetails',
  'Timesheet_v2',
  'WorkHistory',
];
