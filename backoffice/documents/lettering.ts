import type { Point } from './Drawing.ts';

/** Letters as draughtsmen write them: strokes between points on a grid of 5 by 7, each point two digits. */
const STROKES: Record<string, string> = {
  A: '0602204246 0444',
  B: '003041423303 33444536060600',
  C: '4130100105163645',
  D: '00204244260600',
  E: '40000646 0333',
  F: '400006 0333',
  G: '41301001051636454323',
  H: '0006 4046 0343',
  I: '1030 2026 1636',
  J: '4045361605',
  K: '0006 400346',
  L: '000646',
  M: '0600234046',
  N: '06004640',
  O: '103041453616050110',
  P: '06003041423303',
  Q: '103041453616050110 2446',
  R: '06003041423303 2346',
  S: '413010010213334445361605',
  T: '0040 2026',
  U: '000516364540',
  V: '002640',
  W: '0016233640',
  X: '0046 4006',
  Y: '002340 2326',
  Z: '00400646',
  0: '103041453616050110 3115',
  1: '112026 1636',
  2: '01103041420646',
  3: '01103041423313 334445361605',
  4: '36300444',
  5: '400002324345361605',
  6: '40200205163645443303',
  7: '004016',
  8: '103041423313020110 1304051636454433',
  9: '06264441301001021343',
  '-': '1333',
  '.': '2526',
  ',': '2516',
  ':': '2122 2526',
  '/': '0640',
  '&': '460201102031320405162644',
};

/** The strokes of a line of text that begins at this point and is so high. Letters that nobody drew stay out. */
export function strokesOf(text: string, [left, top]: Point, height: number): Point[][] {
  const unit = height / 6;
  return [...text.toUpperCase()].flatMap((letter, index) =>
    (STROKES[letter]?.split(' ') ?? []).map((stroke) =>
      stroke.match(/../g)!.map(([x, y]): Point => {
        return [left + index * height + Number(x) * unit, top + Number(y) * unit];
      }),
    ),
  );
}
