/*
 * Serves sample documents that are made in memory at the moment somebody asks for one.
 * `findDocument` takes the place that was asked for, tries it first as the photo of a pole and
 * then as a key of `documents`, and calls the maker it finds. Drawings become a PDF directly, or
 * are turned into pixels first and then encoded as a picture. The spreadsheet is put together by
 * hand as a ZIP archive of XML parts. The ending of the place alone decides the content type.
 */
import { strToU8, zipSync } from 'fflate';
import { pdf, scannedPdf } from '../documents/pdf.ts';
import { jpeg, png, tiff } from '../documents/pictures.ts';
import {
  cabinetPhoto,
  houseConnection,
  linePlan,
  networkDiagram,
  pages,
  permit,
  polePhoto,
} from '../documents/plans.ts';
import { rasterOf } from '../documents/raster.ts';

/**
 * Needs a key for each ending used in `documents`, and `jpg` for the photos of poles.
 * `findDocument` looks the type up without a check, so a new ending without an entry would leave
 * the type undefined.
 */
const TYPES: Record<string, string> = {
  pdf: 'application/pdf',
  jpg: 'image/jpeg',
  png: 'image/png',
  tiff: 'image/tiff',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

/** Three pixels for each point of the paper. */
const SCANNER = 3;

/**
 * Gives back a function, so that the report is made on request like the other entries. The limit
 * itself is not enough for a plain pass: 240 gives "Passed.", while 200 or 180 asks for another
 * test next year.
 */
const testReport = (year: number, resistance: number) => () =>
  pdf(
    ...pages(`Test report ${year}`, [
      'Substation Mill Row, remote control RC-07',
      `Insulation of the control cables: ${resistance} MOhm`,
      'Battery: 24.6 V after four hours',
      resistance > 200 ? 'Passed.' : 'Passed. To be tested again next year.',
    ]),
  );

/** By where they lie on the server. Each is made anew when somebody asks for it. */
const documents: Record<string, () => Buffer> = {
  'house-connection.pdf': () => pdf(houseConnection()),
  'low-farm-road.pdf': () => pdf(linePlan()),
  'mill-row.png': () => png(rasterOf(networkDiagram())),
  'remote-control.jpg': () => jpeg(rasterOf(cabinetPhoto())),
  'permit.tiff': () => tiff(rasterOf(permit())),
  'Brück & Sohn RC-7.pdf': () =>
    pdf(
      ...pages(
        'Brück & Sohn RC-7: manual',
        [
          'The RC-7 connects a substation with its control room.',
          'A green light on a module: it works.',
          'A red light: the module has no connection.',
          'All lights are off: look at the fuse F1 and the battery.',
        ],
        [
          'To exchange a module:',
          '1. Tell the control room.',
          '2. Turn the key to LOCAL.',
          '3. Pull the module out by its handle, and push the new one in.',
          '4. Wait for the green light, and turn the key to REMOTE.',
        ],
      ),
    ),
  'mill-row/access.pdf': () =>
    pdf(
      ...pages('Mill Row: how to get in', [
        'The gate is in the yard behind number 17.',
        'The key hangs in the safe beside the gate. The control room opens it.',
        'Keep the yard free for the fire brigade.',
      ]),
    ),
  '2025/test-report.pdf': testReport(2025, 240),
  '2026/test-report.pdf': testReport(2026, 180),
  'settings.xlsx': () =>
    table([
      ['Module', 'Address', 'Delay in ms'],
      ['S-11', '17', '200'],
      ['S-12', '18', '200'],
      ['S-14', '20', '350'],
    ]),
  'station-handbook.pdf': () => scannedPdf(rasterOf(permit(), SCANNER)),
};

/** A document of the server, or nothing when there is none at this place. */
export function findDocument(place: string): { type: string; body: Buffer } | undefined {
  // The photo is drawn for whichever pole the name contains: `pole-AB-123.jpg` gives `AB-123`.
  // Without a match the empty array leaves `pole` undefined, and the lookup by key follows.
  const [, pole] = /^pole-([A-Z]{2}-\d{3,4})\.jpg$/.exec(place) ?? [];
  // `hasOwn` keeps inherited names such as `toString` from being taken for documents. An unknown
  // place gives false here, which ends as undefined.
  const make = pole ? () => jpeg(rasterOf(polePhoto(pole))) : Object.hasOwn(documents, place) && documents[place];
  // The dot is no word character, so this takes what follows the last one: `pdf` from
  // `2025/test-report.pdf`. The pattern also matches nothing at all, so `exec` does not return
  // null.
  const [type] = /\w*$/.exec(place)!;
  return make ? { type: TYPES[type]!, body: make() } : undefined;
}

const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
/**
 * Start of the namespaces and relationship types, which readers compare as names.
 */
const SCHEMAS = 'http://schemas.openxmlformats.org';

/** A spreadsheet with these rows. */
function table(rows: string[][]): Buffer {
  // Inline strings keep the text in the cell itself, so the workbook needs no part for shared
  // strings. Numbers such as `200` are stored as text too.
  const cells = (row: string[]) => row.map((text) => `<c t="inlineStr"><is><t>${text}</t></is></c>`).join('');
  // Each relationship file holds a single entry, so the id `r1` can be the same in both. The sheet
  // in `book.xml` refers to it by that id.
  const relation = (type: string, target: string) =>
    `${XML}<Relationships xmlns="${SCHEMAS}/package/2006/relationships"><Relationship Id="r1" Type="${SCHEMAS}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`;
  // Parts are named from the root of the archive here, hence the slash, while the targets of
  // relationships have none.
  const part = (name: string, kind: string) =>
    `<Override PartName="/${name}" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.${kind}+xml"/>`;
  const main = `xmlns="${SCHEMAS}/spreadsheetml/2006/main"`;
  // A reader goes from `_rels/.rels` to `book.xml`, and from there through `_rels/book.xml.rels`
  // to `sheet.xml`. Whoever renames a part must change its key, its content type and the target
  // that points to it; for the workbook, the name of its relationship file as well.
  const files = {
    '[Content_Types].xml': `${XML}<Types xmlns="${SCHEMAS}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>${part('book.xml', 'sheet.main')}${part('sheet.xml', 'worksheet')}</Types>`,
    '_rels/.rels': relation('officeDocument', 'book.xml'),
    '_rels/book.xml.rels': relation('worksheet', 'sheet.xml'),
    'book.xml': `${XML}<workbook ${main} xmlns:r="${SCHEMAS}/officeDocument/2006/relationships"><sheets><sheet name="RC-07" sheetId="1" r:id="r1"/></sheets></workbook>`,
    'sheet.xml': `${XML}<worksheet ${main}><sheetData>${rows.map((row) => `<row>${cells(row)}</row>`).join('')}</sheetData></worksheet>`,
  };
  // The texts are encoded as UTF-8, as their XML declaration says, before they are packed.
  return Buffer.from(zipSync(Object.fromEntries(Object.entries(files).map(([name, xml]) => [name, strToU8(xml)]))));
}
