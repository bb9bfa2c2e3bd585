import { hash, randomUUID, timingSafeEqual } from 'node:crypto';
import { type Answer, Refusal } from '../answer.ts';
import { Calendar } from './Calendar.ts';
import { Configuration } from './Configuration.ts';
import { crew, type MemberSettings } from './crew.ts';
import { features } from './features.ts';
import type { Order, Values } from './Order.ts';
import { isClosed, isUnderWay, needsCrew, ORDER_STATE, type OrderState } from './OrderState.ts';
import { openOrders } from './openOrders.ts';
import { PickLists } from './PickLists.ts';
import { StepWatch, stepsOf } from './StepWatch.ts';
import type { HostResponse } from './sampleHost.ts';
import { changedOrder, sampleOrders } from './sampleOrders.ts';
import { sampleRules } from './sampleRules.ts';
import { sampleTimesheets } from './sampleTimesheets.ts';
import { type SentForm, sentForms } from './sentForms.ts';
import { sessionKeyOf } from './sessionKey.ts';
import { Timesheets } from './Timesheets.ts';

export interface Notification {
  /** Tells two notifications about the same thing apart when one of them is acknowledged. */
  NotificationID: string;
  Type: string;
  Action?: string;
  CorrelationKey: string;
}

export interface CrewMember {
  logonID: string;
  password: string;
  isPasswordExpired: boolean;
  /** Only the orders of a shift have a sequence. */
  hasShift: boolean;
  sessionKey: string;
  name: string;
  settings: MemberSettings;
  /** What the deployment keeps of the member, by the names of its fields. */
  userRecord: Values;
  timesheets: Timesheets;
  notifications: Notification[];
  /** What the host has told the crew member, by the ids of the responses. */
  responses: Map<string, object>;
  /** Why the crew member can't work, if so. */
  unavailable?: Values;
  isInEmergency: boolean;
  /** Where the crew member was last, as the client reported it. */
  position?: Values;
}

/** What a reset can choose. */
export interface Sample {
  /** How many regular orders `crew1` has. */
  orders?: number;
  /** The time that all orders take for the present, also later. */
  now?: string;
  /** Do days begin and end with a form? */
  signOnForms?: boolean;
}

/** A photo that belongs to a form. */
export interface Photo {
  fileName: string;
  description: string;
  bytes: Buffer;
}

/** What is said of an order that was put into another state elsewhere. */
const STATE_NEWS: Record<string, OrderState | undefined> = {
  ENR: ORDER_STATE.ENROUTE,
  ONS: ORDER_STATE.ONSITE,
  STD: ORDER_STATE.DISPATCHED,
};

type Wake = (logonID: string, notification: Notification) => void;

const digest = (text: string) => hash('sha256', text, 'buffer');

/** Gives an order to a crew member, or takes it from the one who has it. */
function assign({ values }: Order, logonID: string | undefined): void {
  values.PreviousAssignedMobileUserId = values.CurrentAssignedMobileUserId ?? values.PreviousAssignedMobileUserId;
  values.CurrentAssignedMobileUserId = logonID;
  const given = values.IsEmergency ? ORDER_STATE.UNACKNOWLEDGED : ORDER_STATE.DISPATCHED;
  values.OrderState = logonID ? given : ORDER_STATE.PENDING;
}

/** How far two orders are apart. In a town a degree is as good as a metre to compare by. */
const distance = ({ values: a }: Order, { values: b }: Order): number =>
  Math.hypot(
    Number(a.PositionLatitude) - Number(b.PositionLatitude),
    (Number(a.PositionLongitude) - Number(b.PositionLongitude)) / 2,
  );

/** The sample deployment as clients find it and as their work changes it. */
export class Deployment {
  readonly crew: CrewMember[] = crew.map((member) => ({
    ...member,
    sessionKey: sessionKeyOf(member),
    userRecord: {},
    timesheets: new Timesheets(),
    notifications: [],
    responses: new Map(),
    isInEmergency: false,
  }));
  readonly configuration: Configuration;
  readonly pickLists = new PickLists();
  /** The scripts that check forms, by the names of the forms' records. */
  readonly rules = new Map(Object.entries(sampleRules));
  /** The optional features that clients are offered. */
  features: string[] = features;
  /** By the id of their form, "_" and their place in it, counted from 0: so the form's message names them. */
  readonly photos = new Map<string, Photo>();
  /** By their ids. One that comes again replaces itself. */
  readonly forms = new Map<string, SentForm>();
  /** What was answered to requests that are done once, by their words. */
  readonly answers = new Map<string, Promise<Answer>>();
  /** Who has logged in at the server that searches orders, by the key of the session. It serves one search. */
  readonly searchSessions = new Map<string, CrewMember>();
  readonly #orders = new Map<string, Order>();
  readonly #steps = new StepWatch();
  readonly #wake: Wake;
  readonly #now?: string;

  constructor(wake: Wake, { orders = 12, now, signOnForms = false }: Sample = {}) {
    this.configuration = new Configuration(signOnForms);
    this.#wake = wake;
    this.#now = now;
    for (const [logonID, list] of Object.entries(sampleOrders(orders, this.calendar()))) {
      for (const order of list) {
        assign(order, logonID);
        if (order.values.CompletedAt) this.setState(order, ORDER_STATE.COMPLETED);
        this.#orders.set(order.values.OrderNumber as string, order);
      }
    }
    for (const order of openOrders(this.calendar())) this.#orders.set(order.values.OrderNumber as string, order);
    for (const form of sentForms(this.calendar())) this.forms.set(form.FormId, form);
    this.member('crew1')!.timesheets.all.push(...sampleTimesheets(this.calendar()));
    this.#steps.look([...this.#orders.values()]);
  }

  /** The crew member of that user name, in whatever letter case it is written. */
  member(logonID: string): CrewMember | undefined {
    return this.crew.find((member) => member.logonID.toUpperCase() === logonID.toUpperCase());
  }

  /** The crew member of that user name, if the secret is the right one. */
  identify(logonID: string, kind: 'password' | 'sessionKey', secret: string): CrewMember | undefined {
    const member = this.member(logonID);
    return timingSafeEqual(digest(secret), digest(member?.[kind] ?? '')) ? member : undefined;
  }

  /** Puts a notification on the list and wakes the clients. Where it says that an order's state is new, it is. */
  notify(member: CrewMember, news: Omit<Notification, 'NotificationID'>): void {
    const order = this.#orders.get(news.CorrelationKey);
    const state = news.Type === 'ORDER' && STATE_NEWS[news.Action ?? ''];
    if (order && state) this.setState(order, state);
    const notification = { NotificationID: randomUUID(), ...news };
    member.notifications.push(notification);
    this.#wake(member.logonID, notification);
  }

  /** Has the host tell a crew member something, which clients fetch when they hear of it. */
  respond(member: CrewMember, response: HostResponse): void {
    const { FormName, HostData = {}, ValidationStatus, InResponseTo, ...head } = response;
    const FormId = randomUUID();
    const SubmittedAt = new Date().toISOString();
    const HostResponseData = { FormId, FormName, HostData, ValidationStatus, InResponseTo };
    member.responses.set(FormId, { ...head, SubmittedAt, HostResponseData });
    this.notify(member, { Type: 'HOSTRESPONSE', CorrelationKey: FormId });
  }

  /** The order of that number, whoever has it. */
  order(number: string): Order | undefined {
    return this.#orders.get(number);
  }

  /** The orders on a crew member's list. A closed order is on nobody's. */
  ordersOf({ logonID }: CrewMember): Order[] {
    return [...this.#orders.values()].filter(({ values }) => values.CurrentAssignedMobileUserId === logonID);
  }

  /** The orders that crew members may take. */
  openOrders(): Order[] {
    return [...this.#orders.values()].filter(
      ({ values }) => values.OrderState === ORDER_STATE.PENDING && values.IsClearedForDispatch,
    );
  }

  /** The steps of the switching order in their sequence, whoever has them. */
  stepsOf(workOrder: unknown): Order[] {
    return stepsOf(workOrder, [...this.#orders.values()]);
  }

  /** Tells every crew member with a step of a switching order what has become of the others, except who did that. */
  tellOfSteps(by?: CrewMember): void {
    for (const { number, workOrder } of this.#steps.look([...this.#orders.values()])) {
      const owners = new Set(this.stepsOf(workOrder).map((step) => this.#ownerOf(step)));
      owners.delete(by);
      for (const owner of owners) if (owner) this.notify(owner, { Type: 'SWITCHING', CorrelationKey: number });
    }
  }

  /**
   * Changes an order, or adds it with these values, and notifies those whose lists change. It goes to `member`;
   * null takes it from its crew member, and without one it stays where it is.
   */
  putOrder(number: string, { OrderState, ...changes }: Values, member?: CrewMember | null): void {
    const previous = this.#orders.get(number);
    const owner = previous && this.#ownerOf(previous);
    const order = changedOrder(number, previous, changes, this.calendar());
    if (member !== undefined && (member ?? undefined) !== owner) assign(order, member?.logonID);
    const state = (OrderState as OrderState | undefined) ?? order.values.OrderState;
    if (needsCrew(state) && !this.#ownerOf(order)) {
      throw new Refusal(400, `An order in state ${state} needs a "user".`);
    }
    this.#orders.set(number, order);
    this.setState(order, state);
    const newOwner = this.#ownerOf(order);
    if (owner && owner !== newOwner) this.#tell(owner, 'REM', number);
    if (newOwner) this.#tell(newOwner, owner === newOwner ? 'MOD' : 'ADD', number);
  }

  /** A closed order leaves its crew member's list. One that gets under way puts back the one that was. */
  setState(order: Order, state: OrderState): void {
    const owner = this.#ownerOf(order);
    if (isClosed(state)) assign(order, undefined);
    if (owner && isUnderWay(state)) {
      owner.unavailable = undefined;
      for (const { values } of this.ordersOf(owner)) {
        if (isUnderWay(values.OrderState)) values.OrderState = ORDER_STATE.DISPATCHED;
      }
    }
    order.values.OrderState = state;
    if (state !== ORDER_STATE.COMPLETED) order.values.CompletedAt = undefined;
    else order.values.CompletedAt ??= this.calendar().ago(0);
  }

  /** Takes an order off its crew member's list, since it is done or goes back to the desk, and tells the clients. */
  release(order: Order, state: typeof ORDER_STATE.COMPLETED | typeof ORDER_STATE.PENDING): void {
    const owner = this.#ownerOf(order);
    assign(order, undefined);
    order.values.OrderState = state;
    if (owner) this.#tell(owner, 'REM', order.values.OrderNumber as string);
  }

  /** Numbers the orders of a crew member so that each is followed by the one nearest to it. */
  resequence(member: CrewMember): void {
    const left = this.ordersOf(member).toSorted((a, b) => Number(b.values.IsEmergency) - Number(a.values.IsEmergency));
    for (let sequence = 1, order = left.shift(); order; sequence++) {
      if (order.values.SlrSequenceNumber !== sequence) {
        order.values.SlrSequenceNumber = sequence;
        this.#tell(member, 'MOD', order.values.OrderNumber as string);
      }
      const here = order;
      const next = left.toSorted((a, b) => distance(here, a) - distance(here, b))[0];
      if (next) left.splice(left.indexOf(next), 1);
      order = next;
    }
  }

  /** The newest version of a completion model that an order asks for. */
  completionModelVersion(name: string): number {
    const activities = [...this.#orders.values()].flatMap((order) => order.activities);
    const versions = activities.filter(({ CompletionModel }) => CompletionModel === name);
    return Math.max(1, ...versions.map(({ CompletionModelVersion }) => CompletionModelVersion as number));
  }

  /** Takes an order back from its crew member. False when there is none of that number. */
  withdrawOrder(number: string): boolean {
    const order = this.#orders.get(number);
    if (!order) return false;
    this.#orders.delete(number);
    const owner = this.#ownerOf(order);
    if (owner) this.#tell(owner, 'REM', number);
    return true;
  }

  /** Times are counted from the present of the sample. */
  calendar(): Calendar {
    return new Calendar(this.#now ? new Date(this.#now) : new Date());
  }

  #ownerOf({ values }: Order): CrewMember | undefined {
    return this.crew.find(({ logonID }) => logonID === values.CurrentAssignedMobileUserId);
  }

  #tell(member: CrewMember, Action: string, CorrelationKey: string): void {
    this.notify(member, { Type: 'ORDER', Action, CorrelationKey });
  }
}
