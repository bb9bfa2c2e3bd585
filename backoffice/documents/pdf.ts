/*
 * Turns drawings, or one scanned raster, into the bytes of a PDF. Both exported functions hand
 * their pages to write, which numbers the objects, notes the byte where each begins and ends with
 * the table of those places. Drawings become paths and text, a scan becomes one picture. The order
 * of the objects is fixed, because references are computed from it.
 */
import type { Colour, Drawing } from './Drawing.ts';
import type { Raster } from './raster.ts';

/** A page of A4, in points. Drawings lie on it upright or across. */
const SHORT_SIDE = 595;
const LONG_SIDE = 842;

const ink = (colour: Colour) => `${colour.map((part) => (part / 255).toFixed(3)).join(' ')} rg`;

/** Each drawing fills a page. */
export function pdf(...drawings: Drawing[]): Buffer {
  return write(drawings.map((drawing) => ({ drawing, content: contentOf(drawing), resources: FONT })));
}

/** A page that was scanned, stored as it came from the scanner: that makes large files. */
export function scannedPdf({ width, height, pixels }: Raster): Buffer {
  // A PDF picture fills a square of one by one unit, so it is stretched to the raster's size here;
  // write then fits that to the paper.
  const content = Buffer.from(`${width} 0 0 ${height} 0 0 cm /Scan Do`);
  const attributes = `/Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceRGB /BitsPerComponent 8`;
  return write([{ drawing: { width, height }, content, resources: '/XObject << /Scan 3 0 R >>' }], {
    attributes,
    bytes: pixels,
  });
}

const FONT = '/Font << /F 3 0 R >>';

function contentOf({ height, areas, texts }: Drawing): Buffer {
  const number = (value: number) => value.toFixed(1);
  const shapes = areas.map(({ corners, colour }) => {
    // PDF counts upwards from the bottom of the page, a drawing downwards from its top.
    const path = corners.map(([x, y], index) => `${number(x)} ${number(height - y)} ${index ? 'l' : 'm'}`);
    return `${ink(colour)} ${path.join(' ')} f*`;
  });
  const lines = texts.map(({ text, at: [x, y], size, colour }) => {
    // Brackets delimit a PDF string, so Bar (2) has to be written as Bar \(2\).
    const escaped = text.replace(/[\\()]/g, String.raw`\$&`);
    // A capital letter of Helvetica is seven tenths of the size high.
    return `BT ${ink(colour)} /F ${number(size / 0.7)} Tf ${number(x)} ${number(height - y - size)} Td (${escaped}) Tj ET`;
  });
  return Buffer.from([...shapes, ...lines].join('\n'), 'latin1');
}

interface Page {
  drawing: { width: number; height: number };
  content: Buffer;
  resources: string;
}

/** `shared` is the object 3, which the resources of the pages name: a picture, or the font. */
function write(pages: Page[], shared?: { attributes: string; bytes: Buffer }): Buffer {
  const parts: Buffer[] = [];
  const offsets: number[] = [];
  let size = 0;
  const put = (...pieces: (string | Buffer)[]) => {
    for (const piece of pieces) {
      const bytes = typeof piece === 'string' ? Buffer.from(piece, 'latin1') : piece;
      parts.push(bytes);
      size += bytes.length;
    }
  };
  const object = (...content: (string | Buffer)[]) => {
    // Has to come before put, while size still is the place where the object begins.
    offsets.push(size);
    put(`${offsets.length} 0 obj\n`, ...content, '\nendobj\n');
  };
  const stream = (attributes: string, bytes: Buffer) =>
    object(`<< ${attributes} /Length ${bytes.length} >>\nstream\n`, bytes, '\nendstream');
  put('%PDF-1.4\n');
  object('<< /Type /Catalog /Pages 2 0 R >>');
  // Pages get the numbers 4, 6, 8 and their contents 5, 7, 9: another object before them would
  // shift all these references.
  object(
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${4 + index * 2} 0 R`).join(' ')}] >>`,
  );
  if (shared) stream(shared.attributes, shared.bytes);
  else object('<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>');
  for (const [index, { drawing, content, resources }] of pages.entries()) {
    const isWide = drawing.width > drawing.height;
    const [width, height] = isWide ? [LONG_SIDE, SHORT_SIDE] : [SHORT_SIDE, LONG_SIDE];
    // The smaller ratio keeps the whole drawing on the paper: 480 by 640 gets 595 / 480 = 1.2396,
    // which leaves some 49 points blank at the top.
    const scale = Math.min(width / drawing.width, height / drawing.height);
    object(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${width} ${height}] /Resources << ${resources} >>`,
      ` /Contents ${5 + index * 2} 0 R >>`,
    );
    stream('', Buffer.concat([Buffer.from(`${scale.toFixed(4)} 0 0 ${scale.toFixed(4)} 0 0 cm\n`), content]));
  }
  const start = size;
  // An entry must be exactly 20 bytes long, the space before the line break included, since
  // readers compute where it lies.
  const entries = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`);
  put(`xref\n0 ${offsets.length + 1}\n0000000000 65535 f \n`, ...entries);
  put(`trailer\n<< /Size ${offsets.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`);
  return Buffer.concat(parts);
}
