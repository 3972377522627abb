import { SdrfError } from "./SdrfError.ts";
import { ShapeRegistry } from "./values/ShapeRegistry.ts";
import { TokenReader, type TokenReaderOptions } from "./values/TokenReader.ts";

export interface SdrfDecoderOptions extends Pick<TokenReaderOptions, "onReady"> {
  /** Passed to the functions of shapes as `payload` of their context. */
  context?: unknown;
}

/** Decodes the frames of one stream as they arrive. It can't be used any longer after an error. */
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

  /**
   * Decodes a frame. `wrap` can run this step inside another operation, such as an action that changes observable
   * state.
   */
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

  /** Throws if a value has started but isn't complete. */
  assertNotPartial(): void {
    if (this.#isStarted) this.assertComplete();
  }
}
