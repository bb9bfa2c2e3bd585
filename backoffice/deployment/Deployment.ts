import { hash, randomUUID, timingSafeEqual } from 'node:crypto';
import { crew } from './crew.ts';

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
  sessionKey: string;
  name: string;
  notifications: Notification[];
}

type Wake = (logonID: string, notification: Notification) => void;

const digest = (text: string) => hash('sha256', text, 'buffer');

/** The sample deployment as clients find it and as their work changes it. */
export class Deployment {
  readonly crew: CrewMember[] = crew.map((member) => ({ ...member, notifications: [] }));
  readonly #wake: Wake;

  constructor(wake: Wake) {
    this.#wake = wake;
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
}
