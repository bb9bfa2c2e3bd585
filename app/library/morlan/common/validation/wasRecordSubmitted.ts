import { findStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import { RuleContext } from './RuleContext';

/** Has this form been sent for the order and activity whose record is being checked? */
export function wasRecordSubmitted(formName: string): boolean {
  const { OrderNumber, ActivityNumber } = RuleContext.current?.record.data ?? {};
  const forms = findStore('SubmittedUpdateStore')?.allRecords ?? [];
  if (!forms.length) Logger.verbose('Nothing is submitted');
  return forms.some(
    ({ data }) =>
      data.FormName === formName &&
      data.OrderNumber === OrderNumber &&
      data.ActivityNumber === ActivityNumber &&
      data.SubmittedData.length > 0,
  );
}
