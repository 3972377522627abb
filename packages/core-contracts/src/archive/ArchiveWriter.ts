import { Zip, ZipDeflate, type ZipInputFile } from "fflate";
import { DEFLATED, type PackedPart, STORED } from "./PackedPart.ts";
import { systemZlib } from "./systemZlib.ts";

/** Higher levels take much longer and save little. */
const LEVEL = 5;
/**
 * Level for files that are compressed already: the data is only wrapped. It can't be a stored entry, because the writer
 * puts sizes after the data, and programs that read an archive sequentially only find the end of deflated data.
 */
const FRAMED = 0;
const compressed = /\.(png|jpe?g|gif|webp|avif|wdp|hdp|docx|xlsx|pptx|zip|mp[34]|m4[av]|mov)$/i;
/** The time of all entries. A constant makes files with equal contents identical. */
const mtime = new Date(1980, 0, 1);

/** How far back packed data can refer. */
const WINDOW = 32 * 1024;

/** An entry that Node.js packs, which takes a third of the time. */
class SystemDeflate implements ZipInputFile {
  readonly compression = DEFLATED;
  size = 0;
  crc = 0;
  mtime: Date | undefined;
  ondata: ZipInputFile["ondata"];
  #previous = new Uint8Array();

  constructor(
    readonly filename: string,
    readonly level: 0 | 5,
  ) {}

  /** Each piece ends with a whole byte, so that the next one can follow it. */
  push(piece: Uint8Array, isLast = false): void {
    const { constants, crc32, deflateRawSync } = systemZlib!;
    const finishFlush = isLast ? constants.Z_FINISH : constants.Z_SYNC_FLUSH;
    const dictionary = this.#previous.length ? this.#previous : undefined;
    this.crc = crc32(piece, this.crc);
    this.size += piece.length;
    if (piece.length) this.#previous = piece.slice(-WINDOW);
    this.ondata!(null, deflateRawSync(piece, { level: this.level, finishFlush, dictionary }), isLast);
  }
}

/** Creates a package file piece by piece, so that other work can run in between. */
export class ArchiveWriter {
  private pieces: Uint8Array[] = [];
  private readonly zip = new Zip((error, piece) => {
    if (error) throw error;
    this.pieces.push(piece);
  });

  /** Adds an entry with the given pieces. The generator must be iterated to its end. */
  *add(path: string, content: Iterable<Uint8Array>): Generator<Uint8Array, void> {
    const entry = this.begin(path);
    for (const piece of content) {
      entry.push(piece);
      yield* this.take();
    }
    entry.push(new Uint8Array(), true);
    yield* this.take();
  }

  /** Adds an entry whose content is asynchronous. */
  async *addStream(path: string, content: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array, void> {
    const entry = this.begin(path);
    for await (const piece of content) {
      entry.push(piece);
      yield* this.take();
    }
    entry.push(new Uint8Array(), true);
    yield* this.take();
  }

  /** Adds an entry that is compressed already. */
  *copy(path: string, { data, method, size, checksum }: PackedPart): Generator<Uint8Array, void> {
    if (method === STORED) return yield* this.add(path, data);
    const entry: ZipInputFile = { filename: path, compression: method, size, crc: checksum, mtime };
    this.zip.add(entry);
    for (const [index, piece] of data.entries()) {
      entry.ondata!(null, piece as Uint8Array<ArrayBuffer>, index === data.length - 1);
      yield* this.take();
    }
  }

  *finish(): Generator<Uint8Array, void> {
    this.zip.end();
    yield* this.take();
  }

  private begin(path: string): ZipDeflate | SystemDeflate {
    const level = compressed.test(path) ? FRAMED : LEVEL;
    const entry = systemZlib ? new SystemDeflate(path, level) : new ZipDeflate(path, { level });
    entry.mtime = mtime;
    this.zip.add(entry);
    return entry;
  }

  private take(): Uint8Array[] {
    const { pieces } = this;
    this.pieces = [];
    return pieces;
  }
}
