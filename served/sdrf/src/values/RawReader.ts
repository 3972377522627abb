/*
 * Hands chunks of bytes to a single consumer as they arrive, and stores none of them. The consumer
 * registers its functions and commits with `walk` or `skip`, after which the sender calls
 * `pushChunk` for each chunk and `finish` at the end.
 */
import { decodeBytes } from "../frames/binary.ts";
import { SdrfError } from "../SdrfError.ts";

type UseChunk = (chunk: Uint8Array, index: number) => void;

/** Reads a sequence of bytes as it arrives. Like with `SeqReader`, `walk` or `skip` must be called synchronously. */
export class RawReader {
  readonly #endings: (() => void)[] = [];
  #use: UseChunk | undefined;
  #index = 0;
  #isCommitted = false;
  #isEnded = false;

  get isCommitted(): boolean {
    return this.#isCommitted;
  }

  forEach(use: UseChunk): this {
    if (this.#use) throw new SdrfError("RawReader: forEach() called twice - a span has a single consumer.");
    this.#use = use;
    return this;
  }

  /** Calls a function at the end of the bytes. */
  end(use: () => void): this {
    this.#endings.push(use);
    return this;
  }

  walk(): void {
    if (this.#isCommitted) throw new SdrfError("RawReader: chain is already committed (walk() called twice).");
    if (this.#isEnded) throw new SdrfError("RawReader: chain committed after the span has ended.");
    this.#isCommitted = true;
  }

  skip(): void {
    // A function registered with `forEach` still receives the chunks after this call.
    this.walk();
  }

  pushChunk(chunk: unknown): void {
    this.#checkCommitted();
    const index = this.#index++;
    const bytes = decodeBytes(chunk);
    // Without a consumer, the chunk has been decoded and counted, and is then dropped.
    this.#use?.(bytes, index);
  }

  finish(): void {
    // Set before the check, so that a late `walk` is refused even if this call throws.
    this.#isEnded = true;
    this.#checkCommitted();
    for (const end of this.#endings) end();
  }

  #checkCommitted(): void {
    if (this.#isCommitted) return;
    throw new SdrfError(
      "RawReader: chain was not committed - call walk() synchronously the moment the reader arrives, otherwise the bytes go nowhere.",
    );
  }
}
