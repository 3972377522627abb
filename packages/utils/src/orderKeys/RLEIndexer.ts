import { VError } from "../errors/VError.ts";
import { generateRleKeyBetween } from "./generateRleKeyBetween.ts";

export type RLEIndexerOptions = {
  leftBound?: string;
  rightBound?: string;
  /** Whether `generate` returns the bounds themselves, for the sentinels at both ends of a list. */
  withBounds?: boolean;
  /** Whether `generate` returns each bound only once. */
  scoped?: boolean;
};

/** Generates the order keys of siblings. `compareRleKeys` compares them. */
export class RLEIndexer {
  private readonly leftBound: string;
  private readonly rightBound: string;
  private readonly withBounds: boolean;
  private readonly scoped: boolean;
  private leftBoundIssued = false;
  private rightBoundIssued = false;

  constructor({ leftBound = "A", rightBound = "z", withBounds = false, scoped = false }: RLEIndexerOptions = {}) {
    this.leftBound = leftBound;
    this.rightBound = rightBound;
    this.withBounds = withBounds;
    this.scoped = scoped;
  }

  /**
   * Returns a key between two neighbours; a missing neighbour means the end on its side. With `withBounds`, returns the
   * left bound if both are missing, and the right bound if only `right` is missing.
   */
  generate(left?: string, right?: string): string {
    if (this.withBounds && right === undefined) {
      if (left === undefined) {
        if (this.scoped && this.leftBoundIssued) {
          throw new VError("RLEIndexer: leftBound already issued, both arguments required");
        }
        this.leftBoundIssued = true;
        return this.leftBound;
      }
      if (this.scoped && this.rightBoundIssued) {
        throw new VError("RLEIndexer: rightBound already issued, both arguments required");
      }
      this.rightBoundIssued = true;
      return this.rightBound;
    }
    return generateRleKeyBetween(left ?? this.leftBound, right ?? this.rightBound);
  }
}
