import { files } from 'platform/Files';
import { type IsOpen, Scan } from './Scan';

/**
 * The picture in a file, as an image takes it. Rejected when there is none. That of a scan can take a minute, and is kept
 * until the signal comes: the picture is shown no more.
 */
export async function readPicture(path: string, signal: AbortSignal, isOpen: IsOpen = () => false): Promise<string> {
  return /\.tiff$/i.test(path) ? Scan.show(path, signal, isOpen) : files.readDataAddress(path);
}
