/*
 * Receives a form as JSON and spreads it over three places: the record of the activity, the values
 * of the order and the deployment's store of forms. The shape of the message is checked first, by
 * one of two checks chosen by the name of the form. The handler then reads the sections against
 * the layouts in the configuration, and writes only when that has succeeded.
 */
import { done, elements } from '../answer.ts';
import { anObject, type Check, check, jsonOf, only, optional, some, text, time, whole, word } from '../check.ts';
import { UPDATE_DATA } from '../deployment/configuration/element.ts';
import { filled, photos, placesOf, sectionOf } from '../formMessage.ts';
import { POSITION, sent } from '../message.ts';
import { activityOf, checkNames, extendedOrderData, readOrderRecord } from '../orderMessage.ts';
import { resource } from '../resource.ts';
import { readSection } from '../section.ts';

const count = whole(0, 1000);

const update = only({
  FormId: filled,
  FormName: filled,
  ConfigVersion: optional(filled),
  BusinessRuleData: some({
    SignatureData: text,
    SignatureCapturedAt: time,
    LastHostValidationStatus: whole(0, 1),
    NumberOfHostValidationFailures: count,
    NumberOfHostValidationTimeOuts: count,
  }),
  UpdateData: optional(anObject),
  ExtendedOrderData: extendedOrderData,
  ExtendedActivityData: optional(anObject),
  Attachments: photos,
});

/**
 * Both kinds of form share these members. The check for good activities spreads them first and
 * then overrides two, so that `ActivityNumber` is no longer optional there.
 */
const members = {
  MobileUserId: text,
  OrderNumber: text,
  ActivityNumber: optional(filled),
  CompleteActivity: word('false'),
  ActivityUpdateData: update,
};

const filledIn = only({ OrderUpdate: sent(members, POSITION.texts) });

const GOOD_ACTIVITY = 'MobileActivityCheckUpdate_sr';
const no = check<false>('false', (value) => value === false);
const none = check<[]>('an empty list', (value) => Array.isArray(value) && !value.length);

/** The client fills this form in by itself when the crew finds an activity good. It has more members than others. */
const goodActivity = only({
  OrderUpdate: sent(
    {
      ...members,
      ActivityNumber: filled,
      RefreshAvailable: no,
      ActivityUpdateData: only({
        FormId: filled,
        FormName: filled,
        ConfigVersion: filled,
        BusinessRuleData: only({}),
        UpdateData: anObject,
        Attachments: only({}),
      }),
    },
    POSITION.texts,
  ),
  Validating: no,
  ModifiedHVFields: none,
}) as Check<unknown> as typeof filledIn;

/**
 * The name is looked up before anything has been checked, hence the optional chaining: null or a
 * message without these members goes to `filledIn`, which judges it like any other form.
 */
const anyForm: typeof filledIn = (value: any, name) => {
  const formName = value?.OrderUpdate?.ActivityUpdateData?.FormName;
  return (formName === GOOD_ACTIVITY ? goodActivity : filledIn)(value, name);
};

const ACTIVITY_RECORDS = 'Order.Activities.Activity[0].ActivityData.ExtendedData';

/** Takes a form that was filled in about an order or one of its activities, and what its rules changed there. */
export const orderUpdate = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/orders/:order/update',
  isDoneOnce: true,
  body: jsonOf(anyForm),
  answer(call) {
    const { deployment, order, body } = call;
    const { configuration } = deployment;
    const { OrderNumber, ActivityNumber, SubmittedAt, MobileUserId, ActivityUpdateData } = body.OrderUpdate;
    const { FormId, FormName, UpdateData, ExtendedOrderData, ExtendedActivityData, Attachments } = ActivityUpdateData;
    checkNames(call, OrderNumber, MobileUserId);
    // A form about the order itself has no activity. The empty object then takes the place of one,
    // so `ActivityName` is undefined and what is assigned to it below is dropped.
    const activity = ActivityNumber === undefined ? {} : activityOf(order, ActivityNumber);
    const { ActivityName } = activity;
    const activityRecord = sectionOf(ExtendedActivityData, ActivityName);
    const data = sectionOf(UpdateData, FormName);
    readSection(configuration, 'TaskUpdateModel', `${UPDATE_DATA}.${FormName}`, data);
    const listed = placesOf(Attachments, FormId);
    const changes = readOrderRecord(deployment, ExtendedOrderData);
    const path = `${ACTIVITY_RECORDS}.${ActivityName}`;
    // The argument is evaluated before anything is assigned, so a record that `readSection`
    // refuses leaves the activity, the order and the forms as they were. Moving the write to the
    // order above this line would break that.
    Object.assign(activity, readSection(configuration, 'TaskDetailModel', path, activityRecord));
    Object.assign(order.values, changes);
    const head = { OrderNumber, ActivityNumber, FormId, FormName, SubmittedAt, SubmittedBy: call.member.logonID };
    const history = listed.length ? { FormAttachmentInfo: elements(listed) } : undefined;
    // Forms are kept by `FormId`, so one that comes again under the same id replaces the earlier
    // one.
    deployment.forms.set(FormId, { ...head, data, Attachments: history });
    return done;
  },
});
