import { done, json, Refusal } from '../answer.ts';
import { anObject, jsonOf, only, optional, text, word } from '../check.ts';
import { answerTo, validate } from '../deployment/sampleHost.ts';
import { filled, photos, placesOf, sectionOf } from '../formMessage.ts';
import { POSITION, sent } from '../message.ts';
import { extendedOrderData, readOrderRecord } from '../orderMessage.ts';
import { resource } from '../resource.ts';
import { readSection } from '../section.ts';

/** How long the host thinks, in milliseconds. */
const THINKING = 1000;

const request = only({
  FormId: filled,
  FormName: filled,
  ConfigVersion: filled,
  OrderNumber: optional(filled),
  HostData: optional(anObject),
  ExtendedOrderData: extendedOrderData,
  Attachments: photos,
});

const FORMS = 'HostRequest.HostRequestData.HostData';

/** Takes what a crew member asks the utility's own systems, which answer by themselves after a while. */
export const hostRequest = resource({
  method: 'POST',
  path: '/ZVWeb/resources/host/request',
  isDoneOnce: true,
  body: jsonOf(
    only({
      HostRequest: sent(
        { ActionName: word('Post', 'Validate'), UserID: text, HostRequestData: request },
        POSITION.textsOrEmpty,
      ),
    }),
  ),
  answer({ deployment, member, body: { HostRequest } }) {
    const { FormId, FormName, OrderNumber, HostData, ExtendedOrderData, Attachments } = HostRequest.HostRequestData;
    if (deployment.member(HostRequest.UserID) !== member) {
      throw new Refusal(400, 'The message must be from the user who sends it.');
    }
    const order = OrderNumber === undefined ? undefined : deployment.order(OrderNumber);
    if (OrderNumber !== undefined && !order) throw new Refusal(500, `There is no order ${OrderNumber}.`);
    const { configuration } = deployment;
    const data = readSection(configuration, 'HostRequestModel', `${FORMS}.${FormName}`, sectionOf(HostData, FormName));
    placesOf(Attachments, FormId);
    const changes = readOrderRecord(deployment, ExtendedOrderData);
    // The order may have left the list since: then it isn't this crew member's to change.
    if (order && deployment.ordersOf(member).includes(order)) Object.assign(order.values, changes);
    const answer =
      HostRequest.ActionName === 'Validate' ? validate(FormId, data) : answerTo(FormName, data, deployment.calendar());
    if (answer) setTimeout(() => deployment.respond(member, { OrderNumber, ...answer }), THINKING).unref();
    return done;
  },
});

/** Clients fetch a response once a notification has told them its id. */
export const hostResponse = resource({
  method: 'GET',
  path: '/ZVWeb/resources/host/response/:id',
  answer({ member, params: { id } }) {
    const response = member.responses.get(id);
    if (!response) throw new Refusal(500, `There is no response ${id}.`);
    return json({ HostResponse: response });
  },
});
