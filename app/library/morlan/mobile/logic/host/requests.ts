import type { HostRequest } from 'Mobile/model/HostRequestModel';
import { getStore } from 'Mobile/store/getStore';
import { FormSession, type SessionSubject } from 'Morlan/mobile/logic/FormSession';
import { getRelatedRecords } from 'Morlan/mobile/logic/task/activities';
import { WorkRequest } from 'Morlan/mobile/logic/WorkRequest';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import type { Field } from 'framework/ui/Field';

const isUnsent = ({ data }: HostRequest) => !data.SubmittedAt;

/** The requests of this form, about this order or about none, that the crew has not sent, the latest last. */
export function getUnsent(formName: string | null, orderNumber: string | null): HostRequest[] {
  const requests = getStore('HostRequestStore').findAllRecords('FormName', formName);
  return requests.filter((request) => isUnsent(request) && request.data.OrderNumber === orderNumber);
}

/** The request that the crew works on. An earlier one that was refused meanwhile waits until that has gone. */
function getUnsubmittedRequestRecord(formName: string, orderNumber: string | null): HostRequest {
  const present = getUnsent(formName, orderNumber).at(-1);
  return present ?? getStore('HostRequestStore').add({ FormName: formName, OrderNumber: orderNumber })[0]!;
}

/** A form by which the crew asks the host for something, about an order or in general. */
export class RequestSubject implements SessionSubject<HostRequest> {
  readonly formName: string;
  readonly owner: { data: { OrderNumber: string | null } };
  readonly mandatoryFields = ['WorkRequestType'];
  readonly panelOf = generateUpdateFormPanelConfig;

  /** `formName` is that of the form's configuration. */
  constructor(formName: string, orderNumber: string | null | undefined) {
    this.formName = formName;
    this.owner = { data: { OrderNumber: orderNumber || null } };
  }

  begin() {
    return { record: getUnsubmittedRequestRecord(this.formName, this.owner.data.OrderNumber), event: 'Open' as const };
  }

  /** The one that shows. Others that were refused can have come back since. */
  findRecord(): HostRequest | undefined {
    const shown: HostRequest | undefined = openRequest.subject === this ? openRequest.form?.record : undefined;
    return shown && this.isWanted(shown) ? shown : getUnsent(this.formName, this.owner.data.OrderNumber).at(-1);
  }

  relatedRecords({ data }: HostRequest) {
    return Object.fromEntries(getRelatedRecords(data.OrderNumber ?? undefined));
  }

  isWanted(request: HostRequest): boolean {
    return isUnsent(request) && request.isHeldBy(getStore('HostRequestStore'));
  }

  edited(request: HostRequest, field?: Field): void {
    if (field) WorkRequest.handleWorkRequestFieldChange(request, field);
    request.set({ IsDraft: true });
  }
}

/** The request that is open. */
export const openRequest = new FormSession<HostRequest, RequestSubject>();
