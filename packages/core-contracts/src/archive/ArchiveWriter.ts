import { Zip, ZipDeflate, type ZipInputFile } from "fflate";
import { type PackedPart, STORED } from "./PackedPart.ts";

/** Higher levels take longer than what they save is worth. */
const LEVEL = 5;
/**
 * What is compressed already is only framed. It can't be a stored entry: sizes stand behind the data here, and whoever
 * reads an archive from front to back finds the end of deflated data alone.
 */
const FRAMED = 0;
const compressed = /\.(png|jpe?g|gif|webp|avif|wdp|hdp|docx|xlsx|pptx|zip|mp[34]|m4[av]|mov)$/i;
/** Archives hold the time of each entry. A fixed one makes equal documents equal files. */
const mtime = new Date(1980, 0, 1);

/** Makes the bytes of a package file, piece by piece, so that it can be written while other work goes on. */
export class ArchiveWriter {
  private pieces: Uint8Array[] = [];
  private readonly zip = new Zip((error, piece) => {
    if (error) throw error;
    this.pieces.push(piece);
  });

  /** Adds an entry; its content may come in pieces too. The generator must run to its end. */
  *add(path: string, content: Iterable<Uint8Array>): Generator<Uint8Array, void> {
    const entry = this.begin(path);
    for (const piece of content) {
      entry.push(piece);
      yield* this.take();
    }
    entry.push(new Uint8Array(), true);
    yield* this.take();
  }

  /** Adds an entry whose content has to be waited for. */
  async *addStream(path: string, content: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array, void> {
    const entry = this.begin(path);
    for await (const piece of content) {
      entry.push(piece);
      yield* this.take();
    }
    entry.push(new Uint8Array(), true);
    yield* this.take();
  }

  /** Adds an entry that is packed already. */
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
