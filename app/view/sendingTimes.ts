import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { text } from 'Morlan/mobile/common/Localization';

/** Says of each time that a form was sent when that was, the last time first. */
export const sendingTimes = (sends?: SubmittedUpdateData['SubmittedData']): string[] =>
  (sends || []).map(
    ({ TimeStamp }) => text('SubmittedTimeStampText') + DateTimeUtil.getFormattedDateValue(TimeStamp, 'datetime'),
  );
