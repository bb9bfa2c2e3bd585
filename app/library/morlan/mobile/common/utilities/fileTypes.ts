/**
 * Tests how a name ends, in either case: `plan.PDF` and a bare `pdf` match, `mypdf` doesn't. A
 * missing name counts as empty and matches nothing.
 */
const IMAGE = /(^|\.)(png|jpg|gif|bmp|tiff)$/i;
const PDF = /(^|\.)pdf$/i;

export function isImageExtension(fileName: string | null | undefined): boolean {
  return IMAGE.test(fileName ?? '');
}

export function isPDFExtension(fileName: string | null | undefined): boolean {
  return PDF.test(fileName ?? '');
}

/** Can the client show such a file itself? */
export function isSupportedExtension(fileName: string | null | undefined): boolean {
  return isImageExtension(fileName) || isPDFExtension(fileName);
}
