import type { OOJSON } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { dataDeserialize, get, type Typed, type TypedElement } from "@zorvy/xsd-types";
import type { BoundData } from "./BoundData.ts";
import { wrapBlocks } from "./structuredTags.ts";

const BATCH = 100;
const options = { warn: (message: string) => logger.warn(message, "xsd-types") };

/**
 * Turns the blocks of a long text into raw elements while they are written, so that there never are two trees of all.
 */
export class RawBlocks {
  readonly #finished: OOJSON[] = [];
  #waiting: TypedElement[] = [];
  /** The number of blocks since the last one in a wrapper. All that one wrapper holds has to be turned together. */
  #unwrapped = 0;

  constructor(readonly boundData: BoundData) {}

  /** The last block, which can still be changed. */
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

  /** All blocks, in order. */
  finish(): OOJSON[] {
    this.#flush();
    return this.#finished;
  }

  #flush(): void {
    const body = { __tag: "body", children: wrapBlocks(this.#waiting, this.boundData) } as Typed<"w:CT_Body">;
    for (const block of dataDeserialize(body, get("w:CT_Body"), options).c_ ?? []) this.#finished.push(block);
    this.#waiting = [];
    this.#unwrapped = 0;
  }
}
