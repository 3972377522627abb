import type { OOJSON } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { dataDeserialize, get, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { wrapFieldBlocks } from "../model/fields/transforms/fieldBlocks.ts";

const BATCH = 100;
const options = { warn: (message: string) => logger.warn(message, "xsd-types") };

/** Turns the blocks of a long text into raw elements while they are written, so that there never are two trees of all. */
export class RawBlocks {
  readonly #finished: OOJSON[] = [];
  #waiting: TypedElement[] = [];
  /** What one wrapper in the file stands for has to be turned into raw elements together. */
  #hasSource = false;

  /** The last block, which can still be changed. */
  get last(): TypedElement | undefined {
    return this.#waiting.at(-1);
  }

  push(...blocks: readonly TypedElement[]): void {
    const isWhole = !this.#hasSource && !this.last?.__tags;
    if (blocks.length && this.#waiting.length >= BATCH && isWhole) this.#flush();
    for (const block of blocks) {
      this.#waiting.push(block);
      if (block.__source) this.#hasSource = true;
    }
  }

  /** All blocks, in order. */
  finish(): OOJSON[] {
    this.#flush();
    return this.#finished;
  }

  #flush(): void {
    const body = { __tag: "body", children: wrapFieldBlocks(this.#waiting) } as Typed<"w:CT_Body">;
    for (const block of dataDeserialize(body, get("w:CT_Body"), options).c_ ?? []) this.#finished.push(block);
    this.#waiting = [];
    this.#hasSource = false;
  }
}
