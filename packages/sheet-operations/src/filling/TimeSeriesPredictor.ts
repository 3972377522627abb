const DAY = 86_400_000;
const HOUR = 3_600_000;

/** Continues a series of times for the fill handle. It counts in whole milliseconds, so that steps don't drift. */
export class TimeSeriesPredictor {
  #firstValue = 0;
  #count = 0;
  #step: number;
  /** All steps so far were the same. */
  #simple = true;
  #currentIndex = -1;

  /** The direction gives the step of a series with only one value. */
  constructor(isPositiveDirection: boolean) {
    this.#step = isPositiveDirection ? HOUR : -HOUR;
  }

  /** Takes the serial number of the next cell of the series. */
  addValue(serial: number): void {
    const value = Math.round(serial * DAY);
    if (this.#count === 0) this.#firstValue = value;
    else if (this.#count === 1) this.#step = value - this.#firstValue;
    else if (value !== this.#firstValue + this.#count * this.#step) this.#simple = false;
    this.#count++;
  }

  /**
   * The serial number of a cell in the given repeat of the series; asking for the first repeat goes on to the next
   * cell. Nothing where the values make no series.
   */
  predict(multiplier: number): string | undefined {
    if (this.#count === 0) return undefined;
    if (multiplier === 1) this.#currentIndex++;
    if (!this.#simple || this.#step === 0) return undefined;
    const value = this.#firstValue + this.#step * (this.#currentIndex + multiplier * this.#count);
    // Before the first day, a time goes round the clock.
    return `${(value < 0 ? DAY + (value % DAY) : value) / DAY}`;
  }
}
