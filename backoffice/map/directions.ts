import type { Point } from '../deployment/town.ts';
import { crossings, distance, lengthOf, nearestOn } from './geometry.ts';
import { type JoinedStreet, type Rank, streetPlan } from './streetPlan.ts';

/** What crews reach, with all junctions, bends and other cars. */
const METRES_PER_SECOND: Record<Rank, number> = { highway: 20, main: 10, side: 7, square: 4 };

const SECONDS_TO_TURN = 4;

/** A point on a street. */
interface Stop {
  street: JoinedStreet;
  /** The number of the stretch, and the share of it that lies behind. */
  at: number;
  point: Point;
}

export interface Route {
  line: Point[];
  seconds: number;
}

function stopOn(street: JoinedStreet, from: Point): Stop & { distance: number } {
  const { stretch, share, point, distance } = nearestOn(street.way, from);
  return { street, at: stretch + share, point, distance };
}

/** Streets that come so near to each other meet. */
const METRES_TO_MEET = 12;

/** Where one can turn from a street into another: the same place on both. */
const turns: Stop[][] = streetPlan.flatMap((one, index) =>
  streetPlan
    .slice(index + 1)
    .flatMap((other) =>
      [one.way[0]!, one.way.at(-1)!, other.way[0]!, other.way.at(-1)!, ...crossings(one.way, other.way)]
        .map((point) => [stopOn(one, point), stopOn(other, point)])
        .filter((stops) => stops.every((stop) => stop.distance < METRES_TO_MEET)),
    ),
);

/** The part of a street between two stops on it. */
function part({ street, at, point }: Stop, to: Stop): Point[] {
  if (to.at < at) return part(to, { street, at, point }).reverse();
  return [point, ...street.way.slice(Math.floor(at) + 1, Math.floor(to.at) + 1), to.point];
}

interface Visit {
  stop: Stop;
  seconds: number;
  before?: Visit;
}

/** All stops that can be reached from one without passing another, and how long that takes. */
function network(ends: Stop[]): Map<Stop, Visit[]> {
  const ways = new Map<Stop, Visit[]>();
  const link = (a: Stop, b: Stop, seconds: number) => {
    ways.set(a, [...(ways.get(a) ?? []), { stop: b, seconds }]);
    ways.set(b, [...(ways.get(b) ?? []), { stop: a, seconds }]);
  };
  for (const [a, b] of turns) link(a!, b!, SECONDS_TO_TURN);
  const stops = [...turns.flat(), ...ends].sort((a, b) => a.at - b.at);
  for (const street of streetPlan) {
    const along = stops.filter((stop) => stop.street === street);
    for (const [index, stop] of along.slice(1).entries()) {
      link(along[index]!, stop, lengthOf(part(along[index]!, stop)) / METRES_PER_SECOND[street.rank]);
    }
  }
  return ways;
}

/** The nearest point of the nearest street. */
const nearestStop = (point: Point): Stop =>
  streetPlan.map((street) => stopOn(street, point)).reduce((a, b) => (a.distance <= b.distance ? a : b));

/** The quickest way along the streets. */
export function findRoute(from: Point, to: Point): Route {
  const [start, end] = [nearestStop(from), nearestStop(to)];
  const ways = network([start, end]);
  const reached = new Set<Stop>();
  const open: Visit[] = [{ stop: start, seconds: 0 }];
  for (;;) {
    open.sort((a, b) => b.seconds - a.seconds);
    const visit = open.pop();
    if (!visit) throw new Error(`No street leads from ${start.street.name} to ${end.street.name}.`);
    if (visit.stop === end) return routeOf(visit);
    if (reached.has(visit.stop)) continue;
    reached.add(visit.stop);
    for (const { stop, seconds } of ways.get(visit.stop)!) {
      if (!reached.has(stop)) open.push({ stop, seconds: visit.seconds + seconds, before: visit });
    }
  }
}

function routeOf(end: Visit): Route {
  const line = [end.stop.point];
  for (let visit = end; visit.before; visit = visit.before) {
    const { stop } = visit.before;
    line.unshift(...(stop.street === visit.stop.street ? part(stop, visit.stop) : [stop.point]));
  }
  return {
    line: line.filter((point, index) => !index || distance(point, line[index - 1]!) > 0.5),
    seconds: end.seconds,
  };
}
