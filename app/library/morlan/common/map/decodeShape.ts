/** Five bits a sign, the last ones first. The lowest bit of the whole says that the number is negative. */
function decode(signs: string): number {
  const value = [...signs].reduceRight((sum, sign) => sum * 32 + ((sign.charCodeAt(0) - 63) % 32), 0);
  return value % 2 ? -(value + 1) / 2 : value / 2;
}

/** The points of a line, latitude first, that providers write as text: each one counted from the one before. */
export function decodeShape(text: string): [number, number][] {
  // The signs from "_" on say that more follow.
  const steps = Array.from(text.matchAll(/[_-~]*[?-^]/g), ([signs]) => decode(signs));
  const points: [number, number][] = [];
  let [latitude, longitude] = [0, 0];
  for (let index = 0; index + 1 < steps.length; index += 2) {
    latitude += steps[index]!;
    longitude += steps[index + 1]!;
    points.push([latitude / 1e5, longitude / 1e5]);
  }
  return points;
}
