/** Chance that comes out the same again for the same seed. */
export class Dice {
  /** It changes with each throw. Dice that have it go on in the same way. */
  constructor(public seed: number) {}

  /** Returns dice whose seed is made from a string. */
  static of(text: string): Dice {
    let hash = 0;
    for (const letter of text) hash = (Math.imul(hash, 31) + letter.charCodeAt(0)) | 0;
    return new Dice(hash);
  }

  /** A whole number from 0 up to, and without, `count`. */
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
