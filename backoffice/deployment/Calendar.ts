/** Customers are visited by day: the first visits begin at 8, the last ones end at 18 o'clock. */
const FIRST_HOUR = 8;
const HOURS_PER_DAY = 10;
/** Lists group orders by two hours, too, counted from midnight: so a visit lies within its group. */
const HOURS_PER_VISIT = 2;

const MINUTE = 60_000;

/** A time as clients get it. */
const written = (time: Date): string => `${time.toISOString().slice(0, 19)}Z`;

/** Times of the sample utility, counted from its present. The hours are those of the server's own time zone. */
export class Calendar {
  readonly #now: Date;

  constructor(now: Date) {
    this.#now = now;
  }

  ago(minutes: number): string {
    return written(new Date(this.#now.getTime() - minutes * MINUTE));
  }

  /** So many minutes after the first visits of a day, which is counted from today. */
  on(day: number, minutes = 0): string {
    const today = this.#now;
    return written(new Date(today.getFullYear(), today.getMonth(), today.getDate() + day, FIRST_HOUR, minutes));
  }

  /** What was called in and can't wait: the crew has to be there in time, at whatever hour. */
  urgentVisit(minutesAgo: number, within: number) {
    const ReportedAt = this.ago(minutesAgo);
    return { ReportedAt, EarliestOnSiteAt: ReportedAt, LatestOnSiteAt: this.ago(minutesAgo - within) };
  }

  /** The visit on a day to come that goes on so many hours after the first ones began. */
  visitOn(day: number, hours = 0) {
    const start = hours - (hours % HOURS_PER_VISIT);
    return {
      EarliestOnSiteAt: this.on(day, 60 * start),
      LatestOnSiteAt: this.on(day, 60 * (start + HOURS_PER_VISIT)),
    };
  }

  /** A visit so many working hours after the one that the crew is at now. After the last one of a day comes a new day. */
  nextVisit(hours = 0) {
    const current = Math.min(Math.max(this.#now.getHours() - FIRST_HOUR, 0), HOURS_PER_DAY);
    return this.visitOn(Math.floor((current + hours) / HOURS_PER_DAY), (current + hours) % HOURS_PER_DAY);
  }
}
