import { latitudeOf, longitudeOf, type Point } from '../deployment/town.ts';

/** Five bits a character, the last ones first. All but the last character say that there are more. */
function encode(number: number): string {
  let left = number < 0 ? ~(number << 1) : number << 1;
  let text = '';
  for (; left >= 0x20; left >>= 5) text += String.fromCharCode((0x20 | (left & 0x1f)) + 63);
  return text + String.fromCharCode(left + 63);
}

/** A line as clients get it: each point counted from the one before, in hundred thousandths of a degree. */
export function encodeShape(line: Point[]): string {
  const points = line.map((point) => [latitudeOf(point), longitudeOf(point)].map((each) => Math.round(each * 1e5)));
  return points
    .map(([latitude, longitude], index) => {
      const [before, beside] = points[index - 1] ?? [0, 0];
      return encode(latitude! - before!) + encode(longitude! - beside!);
    })
    .join('');
}
