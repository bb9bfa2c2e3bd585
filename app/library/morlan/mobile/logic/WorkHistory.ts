import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';

const USER_CLASSES = [
  'UserClassTechnician',
  'UserClassSupervisor',
  'UserClassDispatcher',
  'UserClassCallTaker',
  'UserClassManager',
  'UserClassSystemAdministrator',
  'UserClassCrew',
];

/** The forms that were sent for the crew's orders. */
export const WorkHistory = {
  /** What the user who sent a form is; the server says it as a number. */
  translateUserClassEnum(userClass: string | number): string {
    return text(USER_CLASSES[userClass as number]);
  },

  /** The icon of a form whose details are on the device. */
  setDetailsReceived(formId: string): string {
    const form = getStore('WorkHistorySummaryStore').findAllExact('FormId', formId);
    return form?.data.DetailsReceived ? 'kep-icon-chevron-right' : '';
  },
};
