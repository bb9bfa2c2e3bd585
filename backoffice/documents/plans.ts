/*
 * Builds the plans, photos, forms and text pages of an electricity company as vector drawings.
 * Each function starts from a new Drawing and adds shapes in chained calls, where y grows
 * downwards and later shapes cover earlier ones, so the order of calls is part of the picture.
 * Nothing is random: what looks irregular comes from sines and remainders, and the same input
 * gives the same drawing. The two plans share the frame and title corner of sheet.
 */
import { poleNumber, street } from '../deployment/town.ts';
import { BLACK, type Colour, Drawing, type Point, WHITE } from './Drawing.ts';

/**
 * Red, green and blue from 0 to 255, the range that both the PDF and the raster expect.
 */
const BLUE: Colour = [24, 74, 138];
const RED: Colour = [196, 43, 28];
const GREY: Colour = [150, 156, 163];
const PALE: Colour = [232, 234, 237];
const GREEN: Colour = [202, 220, 188];
const BRICK: Colour = [222, 196, 176];

/** A sheet as the drawing office files it, with its frame and its title in the corner. */
function sheet(title: string, number: string): Drawing {
  // A4 across in points, so the PDF shows a sheet at scale 1. The title corner ends at 822 and
  // 575, exactly where the frame does.
  return new Drawing(842, 595)
    .frame(BLACK, 1.5, 20, 20, 802, 555)
    .box(PALE, 562, 505, 260, 70)
    .frame(BLACK, 1.5, 562, 505, 260, 70)
    .line(BLACK, 0.8, [562, 530], [822, 530])
    .text('Tarnbridge Electric', 572, 513, 9, BLUE)
    .text(title, 572, 538, 8)
    .text(`Drawing ${number}`, 572, 557, 7, GREY);
}

/** How the supply comes from the street into the house. */
export const houseConnection = (): Drawing =>
  sheet('House connection, standard', 'HC-12')
    .box(GREEN, 22, 22, 798, 378)
    .box(GREY, 22, 430, 798, 60)
    .box(PALE, 22, 400, 798, 30)
    .box(BRICK, 270, 90, 250, 180)
    .frame(BLACK, 3, 270, 90, 250, 180)
    .line(RED, 3, [22, 415], [820, 415])
    .line(RED, 3, [330, 415], [330, 262])
    .disc(RED, 330, 415, 6)
    .box(WHITE, 318, 236, 24, 28)
    .frame(BLACK, 1.5, 318, 236, 24, 28)
    .text('House', 370, 160, 14)
    .text('Meter cupboard', 350, 246)
    .text('Service cable 4 x 16, 0.6 m deep', 344, 330, 9, RED)
    .text('Joint', 342, 396, 8, RED)
    .text('Main cable under the footway', 560, 384, 9, RED)
    .text('Street', 240, 455, 12, WHITE);

const STEP = 74;
const POLES_EACH = 10;

/** All poles of the line along a country road, row by row. */
export function linePlan(): Drawing {
  const road = street('Low Farm Road');
  const plan = sheet('Low Farm Road, overhead line', 'OL-31').box(GREEN, 22, 22, 798, 470);
  const places = Array.from({ length: 36 }, (_, index): Point => {
    const row = Math.floor(index / POLES_EACH);
    // Odd rows run backwards, so that the line turns at the edge instead of crossing the sheet:
    // pole 9 and pole 10 both stand at x = 752, one row apart.
    const step = row % 2 ? POLES_EACH - 1 - (index % POLES_EACH) : index % POLES_EACH;
    return [86 + step * STEP, 90 + row * 115 + Math.sin(index * 1.7) * 10];
  });
  // Road, wire and poles in this order, or the wide road and the wire would cover the poles.
  plan.line(GREY, 16, ...places.map(([x, y]): Point => [x, y + 22]));
  plan.line(BLUE, 2, ...places);
  for (const [index, [x, y]] of places.entries()) {
    plan.disc(BLACK, x, y, 5).disc(WHITE, x, y, 2.5);
    // The index also picks the pole's number, so places has to stay in the order of the line.
    plan.text(poleNumber(road, index), x - 18, y - 20, 7);
  }
  return plan;
}

/** A pole as the last inspection found it. */
export function polePhoto(number: string): Drawing {
  const photo = new Drawing(480, 640);
  // Bands are 12 high but 11 apart, which leaves no gaps. The last ends at 441, and the ground,
  // whose edge lies at 440 or higher up, covers the rest.
  for (let row = 0; row < 40; row++)
    photo.box([120 + row * 2.5, 165 + row * 1.6, 215 + row * 0.7], 0, row * 11, 480, 12);
  for (const [x, y, size] of [
    [70, 90, 26],
    [105, 80, 34],
    [145, 94, 24],
    [350, 190, 22],
    [385, 180, 30],
  ] as const) {
    photo.disc([238, 242, 246], x, y, size);
  }
  photo.area([92, 116, 74], [0, 440], [130, 418], [300, 432], [480, 410], [480, 640], [0, 640]);
  photo.area([124, 146, 84], [0, 500], [480, 470], [480, 640], [0, 640]);
  // Remainders scatter the tufts over the meadow: tuft 1 stands at 97, 558 and leans to 95, 546.
  for (let tuft = 0; tuft < 90; tuft++) {
    const [x, y] = [(tuft * 97) % 480, 505 + ((tuft * 53) % 130)] as const;
    photo.line([86, 112, 58], 2, [x, y], [x + (tuft % 7) - 3, y - 12]);
  }
  photo.area([104, 78, 56], [228, 60], [250, 60], [258, 590], [222, 590]);
  // A lighter strip over the left side of the pole makes it look round.
  photo.area([132, 102, 76], [228, 60], [235, 60], [233, 590], [222, 590]);
  photo.box([88, 68, 52], 130, 96, 220, 12);
  for (const x of [142, 239, 338]) {
    photo.box([214, 216, 210], x - 5, 74, 10, 22).disc([232, 234, 228], x, 74, 7);
    // Each wire bends at its insulator. The divisions spread the ends, at the left to about 46, 57
    // and 68, so that the three wires stay apart.
    photo.line([44, 46, 50], 2, [0, 46 + (x - 142) / 9], [x, 70], [480, 40 + (x - 142) / 6]);
  }
  return photo
    .box([250, 206, 60], 214, 330, 50, 62)
    .area([30, 30, 32], [241, 336], [229, 358], [238, 358], [233, 374], [250, 352], [241, 352])
    .box(WHITE, 196, 404, 88, 26)
    .frame(BLACK, 2, 196, 404, 88, 26)
    .text(number, 204, 411, 11);
}

/** What stands behind the door of the substation. */
export function cabinetPhoto(): Drawing {
  const photo = new Drawing(640, 480).box([176, 170, 160], 0, 0, 640, 400).box([112, 108, 102], 0, 400, 640, 80);
  photo
    .box([66, 72, 78], 136, 36, 376, 384)
    .box([206, 210, 212], 146, 46, 356, 364)
    .box([188, 192, 195], 166, 70, 316, 96);
  for (let slot = 0; slot < 6; slot++) {
    const x = 178 + slot * 50;
    // The fourth lamp is red, the other five are green.
    photo.box([52, 60, 68], x, 80, 42, 76).disc(slot === 3 ? [214, 52, 40] : [86, 190, 96], x + 21, 94, 5);
    photo.box([120, 128, 134], x + 8, 110, 26, 36);
  }
  for (let terminal = 0; terminal < 20; terminal++) {
    const x = 172 + terminal * 15.4;
    photo.box([70, 96, 70], x, 250, 12, 40).disc([220, 200, 120], x + 6, 262, 3);
    // Wires leave the terminals 15.4 apart and are gathered to 6 apart at the bottom. Terminals 0,
    // 3, 6 and so on get the red ones.
    photo.line(terminal % 3 ? [40, 60, 130] : [150, 50, 40], 3, [x + 6, 290], [x + 6, 330], [240 + terminal * 6, 408]);
  }
  return photo.box(WHITE, 262, 190, 120, 30).text('RC-07', 278, 198, 15);
}

/** Which switch supplies what. */
export function networkDiagram(): Drawing {
  const diagram = new Drawing(900, 560)
    .text('Substation Mill Row', 40, 30, 16, BLUE)
    .text('Single line diagram', 40, 58, 10);
  diagram.line(BLACK, 6, [70, 180], [830, 180]).text('11 kV', 40, 150, 10);
  for (const [index, name] of ['S-11', 'S-12', 'S-13', 'S-14', 'S-15'].entries()) {
    const x = 130 + index * 160;
    const colour = name === 'S-14' ? RED : BLACK;
    // An open switch is drawn as a blade that ends at y = 262 and 22 to the side, short of the
    // lower contact at 270. The name S-14 is also in the note at the bottom and on the permit.
    diagram.line(colour, 3, [x, 180], [x, 230]).line(colour, 3, [x, 230], name === 'S-14' ? [x + 22, 262] : [x, 270]);
    diagram.line(colour, 3, [x, 270], [x, 330]).disc(colour, x, 230, 4).disc(colour, x, 270, 4);
    diagram.text(name, x + 16, 236, 11, colour);
    // A smaller white disc on a blue one leaves a ring. Two rings that overlap are the usual sign
    // for a transformer; the lower one ends at 400, where the feeder begins.
    diagram.disc(BLUE, x, 350, 22).disc(WHITE, x, 350, 19).disc(BLUE, x, 378, 22).disc(WHITE, x, 378, 19);
    diagram.line(BLACK, 3, [x, 400], [x, 440]).text(`Feeder ${index + 1}`, x - 36, 456, 10);
  }
  return diagram.text('S-14 open: cable is being replaced', 40, 520, 10, RED);
}

/** A form that was filled in by hand and scanned. */
export function permit(): Drawing {
  // A4 upright at 100 pixels to the inch.
  const form = new Drawing(827, 1169).text('Tarnbridge Electric', 70, 70, 18).text('Permit to work', 70, 110, 26);
  const entries = [
    'Place: Substation Mill Row',
    'Work: Remote control RC-07',
    'Isolated at: S-14, fuse 3',
    'Earthed at: Bar 2',
    'Issued by: Control room',
  ];
  for (const [index, entry] of entries.entries()) {
    form.frame(BLACK, 2, 70, 190 + index * 80, 687, 80).text(entry, 90, 222 + index * 80, 15);
  }
  for (const [index, check] of ['Tested dead', 'Locked off', 'Barriers up'].entries()) {
    const y = 640 + index * 60;
    // The tick runs out of its box at the upper right, as one made by hand does.
    form
      .frame(BLACK, 3, 80, y, 30, 30)
      .line(BLACK, 5, [84, y + 14], [94, y + 26], [116, y - 8])
      .text(check, 135, y + 8, 15);
  }
  // A quick wave that shrinks from 34 to 4.5 rides on a slow one of 12, so the writing flattens
  // towards its end at x = 415, above the signature line.
  const signature = Array.from(
    { length: 60 },
    (_, step): Point => [120 + step * 5, 960 + Math.sin(step * 0.9) * (34 - step / 2) + Math.cos(step * 0.31) * 12],
  );
  return form
    .line(BLACK, 3, ...signature)
    .line(BLACK, 2, [70, 1010], [460, 1010])
    .text('Signature', 70, 1026, 11);
}

/** Pages of text, as makers and laboratories write them. */
export function pages(title: string, ...texts: string[][]): Drawing[] {
  return texts.map((lines, index) => {
    const page = new Drawing(595, 842).box(BLUE, 0, 0, 595, 14).text(title, 50, 50, 16, BLUE);
    // Lines are neither wrapped nor carried over to the next page. Row 28 lies at 782, but row 29
    // would lie at 806, below the page number's 800.
    for (const [row, line] of lines.entries()) page.text(line, 50, 110 + row * 24, 8.5);
    return page.text(`Page ${index + 1} of ${texts.length}`, 50, 800, 6, GREY);
  });
}
