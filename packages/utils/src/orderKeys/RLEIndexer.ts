import { VError } from "../errors/VError.ts";
import { generateRleKeyBetween } from "./generateRleKeyBetween.ts";

export type RLEIndexerOptions = {
  leftBound?: string;
  rightBound?: string;
  /** Whether the bounds themselves are given out, for the sentinels at both ends of a list. */
  withBounds?: boolean;
  /** Whether each bound is given out only once. */
  scoped?: boolean;
};

/** Gives out the order keys of siblings; `compareRleKeys` puts them in order. */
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
   * A key for a place between two neighbours; a missing neighbour means the end on its side. With bounds, no neighbours
   * give the left bound and only a left one gives the right bound.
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
