import { SdrfError } from "./SdrfError.ts";
import { ShapeRegistry } from "./values/ShapeRegistry.ts";
import { TokenReader, type TokenReaderOptions } from "./values/TokenReader.ts";

export interface SdrfDecoderOptions extends Pick<TokenReaderOptions, "onReady"> {
  /** What the shapes get as their context's `payload`. */
  context?: unknown;
}

/** Decodes one stream, frame by frame as it arrives. After a failure it is of no more use. */
export class SdrfDecoder {
  readonly #tokens: TokenReader;
  #isStarted = false;
  #isComplete = false;
  #value: unknown;

  constructor(registry = new ShapeRegistry(), { onReady, context }: SdrfDecoderOptions = {}) {
    this.#tokens = new TokenReader({ registry, context: { payload: context }, onReady });
  }

  get isComplete(): boolean {
    return this.#isComplete;
  }

  get value(): unknown {
    return this.#value;
  }

  /** Decodes a frame; a wrapper runs that as a part of something else, such as one change to what a page shows. */
  push(frame: readonly unknown[], wrap: (step: () => void) => void = (step) => step()): void {
    if (this.#isComplete) throw new TypeError("sdrf: trailing frame after the value was completed");
    if (!Array.isArray(frame))
      throw new SdrfError("A frame must be a list of tokens, got {kind}", { kind: typeof frame });
    this.#isStarted = true;
    wrap(() => {
      const { done, value } = this.#tokens.next(frame);
      this.#isComplete = done;
      this.#value = value;
    });
  }

  assertComplete(): void {
    if (!this.#isComplete) throw new TypeError("Unexpected end of token stream");
  }

  /** Fails when a value has begun and not ended. */
  assertNotPartial(): void {
    if (this.#isStarted) this.assertComplete();
  }
}
