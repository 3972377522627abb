/** A random number generator with a seed: the same seed gives the same numbers. */
export class SeededRandom {
  /**
   * The current state, which changes with each number. A generator that is created from it continues the same sequence.
   */
  constructor(public seed: number) {}

  /** Creates a generator whose seed is derived from a string. */
  static of(text: string): SeededRandom {
    let hash = 0;
    for (const letter of text) hash = (Math.imul(hash, 31) + letter.charCodeAt(0)) | 0;
    return new SeededRandom(hash);
  }

  /** Returns an integer from 0 to `count - 1`. */
  below(count: number): number {
    this.seed = (this.seed + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.seed ^ (this.seed >>> 15), this.seed | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return Math.floor((((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32) * count);
  }

  oneIn(count: number): boolean {
    return this.below(count) === 0;
  }

  pick<const T>(choices: readonly T[]): T {
    return choices[this.below(choices.length)]!;
  }
}
