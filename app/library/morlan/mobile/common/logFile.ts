import { type FileFailure, files } from 'platform/Files';

/** The log lies here in pieces, named 1, 2 and so on. The oldest goes when there are too many. */
const FOLDER = 'Log';
const PIECES = 10;
const PIECE_SIZE = 500_000;

export async function appendToLog(text: string): Promise<void> {
  const pieces = await listPieces();
  let newest = pieces.at(-1) ?? 1;
  if (pieces.length && (await files.size(pathOf(newest))) >= PIECE_SIZE) newest++;
  await files.append(pathOf(newest), text);
  for (const piece of pieces) {
    if (piece <= newest - PIECES) await files.remove(pathOf(piece));
  }
}

/** The lines of the newest pieces, or of all. */
export async function readLog(count = PIECES): Promise<string> {
  const pieces = (await listPieces()).slice(-count);
  return (await Promise.all(pieces.map((piece) => files.readText(pathOf(piece))))).join('');
}

async function listPieces(): Promise<number[]> {
  try {
    return (await files.list(FOLDER)).map(Number).sort((a, b) => a - b);
  } catch (failure) {
    if ((failure as FileFailure).code === 'NOT_FOUND_ERR') return [];
    throw failure;
  }
}

function pathOf(piece: number): string {
  return `${FOLDER}/${piece}`;
}
