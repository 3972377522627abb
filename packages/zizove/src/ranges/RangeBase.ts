/** A range between two ends. */
export abstract class RangeBase<End> {
  constructor(
    readonly from: End,
    readonly to: End,
  ) {}

  /**
   * Compares by identity, which suits nodes. `Range` overrides this, `isEqual` and `isZero`,
   * because it creates new cursors for its ends.
   */
  isEdge(value: End): boolean {
    return value === this.from || value === this.to;
  }
  isEqual(other: RangeBase<End>): boolean {
    return this.from === other.from && this.to === other.to;
  }
  get isZero(): boolean {
    return this.from === this.to;
  }
}
