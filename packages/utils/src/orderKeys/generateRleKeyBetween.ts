import { VError } from "../errors/VError.ts";

const LOWEST = 65; // "A"
const HIGHEST = 122; // "z"

/**
 * Generates an order key strictly between two others, `x` before `y`.
 *
 * A key consists of the characters from "A" to "z", including the six punctuation marks between "Z" and "a".
 * Repetitions of a letter are written as the letter and their number. So repeated insertions at one position only
 * increase the number, not the length of the key.
 */
export function generateRleKeyBetween(x: string, y: string): string {
  if (!x || !y) throw new VError("Cannot create index near empty string index", { additional: { x, y } });
  const left = new RunReader(x, LOWEST);
  const right = new RunReader(y, HIGHEST);
  const result = new RunWriter();
  for (;;) {
    if (left.count === 0) left.readRun();
    if (right.count === 0) right.readRun();
    const isEnd = left.count === 0 && right.count === 0;
    if (isEnd || right.letter - left.letter >= 2) {
      const [low, high] = isEnd ? [LOWEST, HIGHEST] : [left.letter, right.letter];
      result.add((low + high) >> 1, 1);
      return result.finish();
    }
    // The letters are equal or adjacent, so no letter fits between them: copy those of the left key.
    const common = Math.min(left.count, right.count) || Math.max(left.count, right.count);
    result.add(left.letter, common);
    left.count = Math.max(0, left.count - common);
    right.count = Math.max(0, right.count - common);
  }
}

class RunReader {
  letter = 0;
  /** Remaining repetitions of `letter`; 0 at the end of the key. */
  count = 0;
  private index = 0;

  constructor(
    private readonly key: string,
    private readonly letterAfterEnd: number,
  ) {}

  readRun(): void {
    const { key } = this;
    if (this.index === key.length) {
      this.letter = this.letterAfterEnd;
      return;
    }
    this.letter = key.charCodeAt(this.index++);
    for (; this.index < key.length; this.index++) {
      const digit = key.charCodeAt(this.index) - 48;
      if (digit < 0 || digit > 9) break;
      this.count = this.count * 10 + digit;
    }
    this.count ||= 1;
  }
}

class RunWriter {
  private text = "";
  private letter = 0;
  private count = 0;

  add(letter: number, count: number): void {
    if (letter !== this.letter) this.writeRun();
    this.letter = letter;
    this.count += count;
  }

  finish(): string {
    this.writeRun();
    return this.text;
  }

  private writeRun(): void {
    if (this.count > 0) this.text += String.fromCharCode(this.letter);
    if (this.count > 1) this.text += this.count;
    this.count = 0;
  }
}
