import { type FileFailure, files } from 'platform/Files';

/** The log lies here in pieces, named 1, 2 and so on. When there are too many, the oldest goes. */
const FOLDER = 'Log';
const PIECES = 10;
const PIECE_SIZE = 500_000;

/** The log on the device. */
export class LogFile {
  /** The piece that is being written, and about how long it is. */
  #piece: { number: number; size: number } | undefined;

  async append(text: string): Promise<void> {
    this.#piece ??= await findNewest();
    if (this.#piece.size >= PIECE_SIZE) {
      this.#piece = { number: this.#piece.number + 1, size: 0 };
      await removeBefore(this.#piece.number - PIECES + 1);
    }
    await files.append(pathOf(this.#piece.number), text);
    this.#piece.size += text.length;
  }

  /** The lines of the newest pieces, or of all. */
  async read(count = PIECES): Promise<string> {
    const pieces = (await listPieces()).slice(-count);
    return (await Promise.all(pieces.map((piece) => files.readText(pathOf(piece))))).join('');
  }

  async clear(): Promise<void> {
    this.#piece = undefined;
    await removeBefore(Number.POSITIVE_INFINITY);
  }
}

async function findNewest(): Promise<{ number: number; size: number }> {
  const number = (await listPieces()).at(-1);
  return number ? { number, size: await files.size(pathOf(number)) } : { number: 1, size: 0 };
}

async function removeBefore(first: number): Promise<void> {
  for (const piece of await listPieces()) {
    if (piece < first) await files.remove(pathOf(piece));
  }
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
