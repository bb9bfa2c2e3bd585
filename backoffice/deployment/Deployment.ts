import { hash, randomUUID, timingSafeEqual } from 'node:crypto';
import { crew } from './crew.ts';
import type { Order, Values } from './Order.ts';
import { changedOrder, sampleOrders } from './sampleOrders.ts';
import { sessionKeyOf } from './sessionKey.ts';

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
  passwordExpired: boolean;
  sessionKey: string;
  name: string;
  settings: (typeof crew)[number]['settings'];
  notifications: Notification[];
}

/** A photo that belongs to a form. */
export interface Photo {
  fileName: string;
  description: string;
  bytes: Buffer;
}

type Wake = (logonID: string, notification: Notification) => void;

const digest = (text: string) => hash('sha256', text, 'buffer');

/** The sample deployment as clients find it and as their work changes it. */
export class Deployment {
  readonly crew: CrewMember[] = crew.map((member) => ({
    ...member,
    sessionKey: sessionKeyOf(member),
    notifications: [],
  }));
  /** By the id of their form, "_" and their place in it, counted from 0: so the form's message names them. */
  readonly photos = new Map<string, Photo>();
  readonly #orders: Map<string, Order>;
  readonly #wake: Wake;

  constructor(wake: Wake, regularOrders = 12) {
    this.#wake = wake;
    this.#orders = new Map(sampleOrders(regularOrders).map((order) => [order.values.OrderNumber as string, order]));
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

  notify(member: CrewMember, news: Omit<Notification, 'NotificationID'>): void {
    const notification = { NotificationID: randomUUID(), ...news };
    member.notifications.push(notification);
    this.#wake(member.logonID, notification);
  }

  /** The orders on a crew member's list. */
  ordersOf({ logonID }: CrewMember): Order[] {
    return [...this.#orders.values()].filter(({ values }) => values.CurrentAssignedMobileUserId === logonID);
  }

  /** Changes an order, or adds it with these values, and puts it on the crew member's list. */
  putOrder(member: CrewMember, number: string, changes: Values): void {
    const previous = this.#orders.get(number);
    const owner = previous && this.#ownerOf(previous);
    const assignment = { CurrentAssignedMobileUserId: member.logonID };
    this.#orders.set(number, changedOrder(number, previous, { ...changes, ...assignment }));
    if (owner && owner !== member) this.#tell(owner, 'REM', number);
    this.#tell(member, owner === member ? 'MOD' : 'ADD', number);
  }

  /** Takes an order back from its crew member. False when there is none of that number. */
  withdrawOrder(number: string): boolean {
    const order = this.#orders.get(number);
    if (!order) return false;
    this.#orders.delete(number);
    this.#tell(this.#ownerOf(order), 'REM', number);
    return true;
  }

  #ownerOf({ values }: Order): CrewMember {
    return this.member(values.CurrentAssignedMobileUserId as string)!;
  }

  #tell(member: CrewMember, Action: string, CorrelationKey: string): void {
    this.notify(member, { Type: 'ORDER', Action, CorrelationKey });
  }
}
