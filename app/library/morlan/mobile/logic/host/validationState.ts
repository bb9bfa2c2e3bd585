import { hvStatus, type Update } from 'Mobile/model/TaskUpdateModel';
import { getConfigValue, getOpValue } from 'Morlan/mobile/common/config/access';
import { Features } from 'Morlan/mobile/logic/Features';
import { elementsOf } from 'framework/data/fields';

/** What the crew can do with a form, as far as the host has a say in it. */
export interface ValidationState {
  /** What the crew can have done about the validation, if anything. */
  offer?: 'validate' | 'cancel' | 'unlock';
  canRefresh: boolean;
  canSend: boolean;
  /** What the host is asked about, or has found good, stays as it is. */
  isLocked?: true;
}

/** Does the host validate the whole form, or some of its fields? */
export function formRequiresHV(formName: string): boolean {
  const isValidated = getOpValue(formName)?.hostValidation || validatedFieldsOf(formName).length > 0;
  return !!Features.enabled.HostValidation && isValidated;
}

/** The fields and groups of the form that the host validates. None are named where it validates the whole form. */
export const validatedFieldsOf = (formName: string): readonly string[] =>
  elementsOf(getOpValue(formName)?.hostValidationFields);

/** Has the host failed the form, or given no answer, so often that the crew can do without it? */
function byPassValidation({ data }: Update): boolean {
  const { Retries, TimeOutRetries } = getConfigValue('features')?.HostValidation ?? {};
  return (
    (data.NumberOfHostValidationFailures ?? 0) >= (Retries ?? Number.POSITIVE_INFINITY) ||
    (data.NumberOfHostValidationTimeOuts ?? 0) >= (TimeOutRetries ?? Number.POSITIVE_INFINITY)
  );
}

/** Is all as the host knows it? That can only be of a form of which it validates some fields. */
function isUnchanged({ data: { FormName, ModifiedHVFields } }: Update): boolean {
  const validated = validatedFieldsOf(FormName!);
  return validated.length > 0 && !ModifiedHVFields.some((name) => validated.includes(name));
}

const hasPassed = ({ data }: Update) => data.LastHostValidationStatus === hvStatus.PASS;

/** The first one that fits counts. */
const STATES: { fits(update: Update): boolean; state: ValidationState }[] = [
  { fits: ({ data }) => !formRequiresHV(data.FormName!), state: { canRefresh: true, canSend: true } },
  {
    fits: ({ data }) => data.Validating,
    state: { offer: 'cancel', canRefresh: false, canSend: false, isLocked: true },
  },
  {
    fits: (update) => hasPassed(update) && !!update.data.HostValidationId,
    state: { offer: 'unlock', canRefresh: false, canSend: true, isLocked: true },
  },
  // The rules had nothing to ask the host.
  { fits: hasPassed, state: { canRefresh: false, canSend: true } },
  { fits: byPassValidation, state: { offer: 'validate', canRefresh: true, canSend: true } },
  {
    fits: ({ data }) => data.LastHostValidationStatus === hvStatus.FAILED,
    state: { offer: 'validate', canRefresh: true, canSend: false },
  },
  { fits: isUnchanged, state: { canRefresh: true, canSend: true } },
  { fits: () => true, state: { offer: 'validate', canRefresh: true, canSend: false } },
];

export const validationStateOf = (update: Update): ValidationState => STATES.find(({ fits }) => fits(update))!.state;
