import { Zip, ZipDeflate, type ZipInputFile } from "fflate";
import { type PackedPart, STORED } from "./PackedPart.ts";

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

  private begin(path: string): ZipDeflate {
    const entry = new ZipDeflate(path, { level: compressed.test(path) ? FRAMED : LEVEL });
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
