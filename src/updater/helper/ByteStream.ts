const LINE_END = 0x0a;
const PIECE = 1024 ** 2;

/** Reads lines and blocks of bytes from a stream. */
export class ByteStream {
  readonly #chunks: AsyncIterator<Buffer>;
  #rest: Buffer = Buffer.alloc(0);

  constructor(stream: AsyncIterable<Buffer>) {
    this.#chunks = stream[Symbol.asyncIterator]();
  }

  /** Returns undefined at the end of the stream. Throws if a line is too long. */
  async readLine(maxBytes: number): Promise<string | undefined> {
    for (;;) {
      const end = this.#rest.indexOf(LINE_END);
      if (end >= 0) return this.#take(end + 1).toString("utf8", 0, end);
      if (this.#rest.length > maxBytes) throw new Error("A line is too long");
      if (!(await this.#fill())) return;
    }
  }

  /** Returns large pieces, because they are faster to write. Throws if the stream ends too early. */
  async *read(length: number): AsyncGenerator<Buffer> {
    let pieces: Buffer[] = [];
    let size = 0;
    for (let left = length; left > 0; ) {
      if (!this.#rest.length && !(await this.#fill())) throw new Error("The stream has ended early");
      const bytes = this.#take(Math.min(left, this.#rest.length));
      left -= bytes.length;
      pieces.push(bytes);
      size += bytes.length;
      if (left && size < PIECE) continue;
      yield Buffer.concat(pieces);
      pieces = [];
      size = 0;
    }
  }

  async #fill(): Promise<boolean> {
    const { value, done } = await this.#chunks.next();
    if (done) return false;
    this.#rest = this.#rest.length ? Buffer.concat([this.#rest, value]) : value;
    return true;
  }

  #take(length: number): Buffer {
    const bytes = this.#rest.subarray(0, length);
    this.#rest = this.#rest.subarray(length);
    return bytes;
  }
}
