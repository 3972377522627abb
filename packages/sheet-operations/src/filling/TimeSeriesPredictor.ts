const DAY = 86_400_000;
const HOUR = 3_600_000;

/**
 * Continues a series of times for the fill handle. Calculates in whole milliseconds, so that rounding errors don't add
 * up.
 */
export class TimeSeriesPredictor {
  #firstValue = 0;
  #count = 0;
  #step: number;
  /** Whether all steps so far were equal. */
  #simple = true;
  #currentIndex = -1;

  /** The direction determines the step of a series with a single value. */
  constructor(isPositiveDirection: boolean) {
    this.#step = isPositiveDirection ? HOUR : -HOUR;
  }

  /** Adds the serial number of the next cell in the series. */
  addValue(serial: number): void {
    const value = Math.round(serial * DAY);
    if (this.#count === 0) this.#firstValue = value;
    else if (this.#count === 1) this.#step = value - this.#firstValue;
    else if (value !== this.#firstValue + this.#count * this.#step) this.#simple = false;
    this.#count++;
  }

  /**
   * Returns the serial number of a cell in the given repetition of the series, or `undefined` if the values aren't a
   * series. Calls for the first repetition move to the next cell.
   */
  predict(multiplier: number): string | undefined {
    if (this.#count === 0) return undefined;
    if (multiplier === 1) this.#currentIndex++;
    if (!this.#simple || this.#step === 0) return undefined;
    const value = this.#firstValue + this.#step * (this.#currentIndex + multiplier * this.#count);
    // Negative times wrap around midnight.
    return `${(value < 0 ? DAY + (value % DAY) : value) / DAY}`;
  }
}
