import { SeededRandom } from "./SeededRandom.ts";

/** Makes all random values of the process, such as ids, reproducible from a seed. Only one instance can be active. */
export class FixedRandomness {
  readonly #own = {
    random: Math.random,
    getRandomValues: crypto.getRandomValues,
    randomUUID: crypto.randomUUID,
  };

  readonly #dice: SeededRandom;

  constructor(seed: number) {
    const dice = (this.#dice = new SeededRandom(seed));
    Math.random = () => dice.below(2 ** 32) / 2 ** 32;
    crypto.getRandomValues = (values) => {
      const bytes = new Uint8Array(values!.buffer, values!.byteOffset, values!.byteLength);
      for (const index of bytes.keys()) bytes[index] = dice.below(256);
      return values;
    };
    crypto.randomUUID = () => {
      const part = () =>
        dice
          .below(2 ** 16)
          .toString(16)
          .padStart(4, "0");
      return `${part()}${part()}-${part()}-${part()}-${part()}-${part()}${part()}${part()}`;
    };
  }

  /** Continues with the sequence of another seed. Similar seeds give unrelated sequences. */
  restart(seed: number): void {
    this.#dice.seed = Math.imul(seed, 0x9e3779b1);
  }

  end(): void {
    const { random, ...functions } = this.#own;
    Math.random = random;
    Object.assign(crypto, functions);
  }
}
