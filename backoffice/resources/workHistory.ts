/*
 * Answers two reads of the forms held in `deployment.forms`: first the summaries for an order,
 * grouped by activity, then the content of a single form. Both work on the forms as they stand at
 * the request and change nothing. The second looks its form up by key and gives it only if its
 * order is among the member's own.
 */
import { done, elements, json, Refusal } from '../answer.ts';
import type { Deployment } from '../deployment/Deployment.ts';
import type { SentForm } from '../deployment/sentForms.ts';
import { resource } from '../resource.ts';

const CREW = '6';

/**
 * `SubmittedBy` of the form is the key of a member: the summary shows the name found by it, and
 * passes the key itself on as `AssignedTo`.
 */
const summaryOf = (deployment: Deployment, { FormId, FormName, SubmittedAt, SubmittedBy }: SentForm) => ({
  WorkHistorySummaryData: {
    FormId,
    FormName,
    SubmittedAt,
    SubmittedBy: deployment.member(SubmittedBy)!.name,
    UserClass: CREW,
    AssignedTo: SubmittedBy,
  },
});

/** Which forms were sent for an order, by whomever, activity by activity. */
export const workHistory = resource({
  method: 'GET',
  path: '/ZVWeb/resources/orders/:order/workhistory',
  answer({ deployment, order }) {
    const { OrderNumber } = order.values;
    const forms = [...deployment.forms.values()].filter((form) => form.OrderNumber === OrderNumber);
    if (!forms.length) return done;
    // The form of a lone activity may leave its number out.
    const activityOf = (form: SentForm) => form.ActivityNumber ?? order.activities[0]!.ActivityNumber;
    // The set gives each activity one entry, in the order of first appearance. With first activity
    // 10, forms for 20, none and 10 give 20 with one summary, then 10 with two.
    const Activities = [...new Set(forms.map(activityOf))].map((ActivityNumber) => ({
      ActivityNumber,
      WorkHistorySummaries: elements(
        forms.filter((form) => activityOf(form) === ActivityNumber).map((form) => summaryOf(deployment, form)),
      ),
    }));
    return json({ WorkHistorySummary: { OrderNumber, Activities } });
  },
});

/** What was entered in a form that was sent for one of the crew member's orders. */
export const workHistoryDetails = resource({
  method: 'GET',
  path: '/ZVWeb/resources/orders/:form/workhistorydetails',
  answer({ deployment, member, params }) {
    const form = deployment.forms.get(params.form!);
    // An unknown key leaves `form` undefined, which matches no order that has a number, so this
    // refusal also covers the `form!` below.
    if (!deployment.ordersOf(member).some(({ values }) => values.OrderNumber === form?.OrderNumber)) {
      throw new Refusal(400, `There is no form "${params.form}" any more.`);
    }
    const { FormId, FormName, data, Attachments } = form!;
    const ConfigVersion = deployment.configuration.valueOf('ConfigVersion');
    const UpdateData = { [FormName]: data };
    return json({ WorkHistoryDetails: { FormId, FormName, ConfigVersion, Attachments, UpdateData } });
  },
});
