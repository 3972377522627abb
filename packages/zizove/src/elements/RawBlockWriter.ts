import type { OOJSON } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { dataDeserialize, get, type Typed, type TypedElement } from "@zorvy/xsd-types";
import type { BoundData } from "./BoundData.ts";
import { wrapInBlockTags } from "./structuredTags.ts";

const BATCH = 100;
const options = { warn: (message: string) => logger.warn(message, "xsd-types") };

/**
 * Converts the blocks of a document into raw elements in batches while they are written, so that there are never two
 * complete trees in memory.
 */
export class RawBlockWriter {
  readonly #finished: OOJSON[] = [];
  #waiting: TypedElement[] = [];
  /** The number of blocks since the last one in a wrapper. All blocks in one wrapper must be converted together. */
  #unwrapped = 0;

  constructor(readonly boundData: BoundData) {}

  /** The last block. It can still be changed. */
  get last(): TypedElement | undefined {
    return this.#waiting.at(-1);
  }

  push(...blocks: readonly TypedElement[]): void {
    if (blocks.length && this.#unwrapped >= BATCH) this.#flush();
    for (const block of blocks) {
      this.#waiting.push(block);
      this.#unwrapped = block.__source || block.__tags ? 0 : this.#unwrapped + 1;
    }
  }

  /** Returns all blocks in order. */
  finish(): OOJSON[] {
    this.#flush();
    return this.#finished;
  }

  #flush(): void {
    const body = { __tag: "body", children: wrapInBlockTags(this.#waiting, this.boundData) } as Typed<"w:CT_Body">;
    for (const block of dataDeserialize(body, get("w:CT_Body"), options).c_ ?? []) this.#finished.push(block);
    this.#waiting = [];
    this.#unwrapped = 0;
  }
}
