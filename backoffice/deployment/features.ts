/** The optional features that this deployment offers its clients. */
export const features = ['HostValidation', 'SelfDispatch', 'SendUserDetails', 'Timesheet_v2', 'WorkHistory'];
