import { TableCellIdentity } from "../common/identities.ts";
import { comparePositions, Ordering } from "../common/order.ts";
import { CursorDirection, type CursorLike, MapperCursor } from "./MapperCursor.ts";

/** Which end of a range moves. In the last two both ends lean to one side, as those of a caret do. */
export const RangeMode = { LTR: 0, RTL: 1, MonoLeft: 2, MonoRight: 3 } as const;
export type RangeMode = (typeof RangeMode)[keyof typeof RangeMode];

const { LEFT, RIGHT } = CursorDirection;

/**
 * A selection: from the place where it began, the `anchor`, to the one that moves, the `head`. `from` and `to` are the
 * same two in the order of the document.
 */
export class Range {
  readonly from: MapperCursor;
  readonly to: MapperCursor;
  readonly mode: RangeMode;

  /** `from` must not come after `to`: see `fromAligned`. */
  constructor(from: CursorLike, to: CursorLike, mode: RangeMode = RangeMode.LTR) {
    this.from = leaning(from, mode === RangeMode.MonoRight ? RIGHT : LEFT);
    this.to = leaning(to, mode === RangeMode.MonoLeft ? LEFT : RIGHT);
    this.mode = mode;
  }

  get anchor(): MapperCursor {
    return this.mode === RangeMode.RTL ? this.to : this.from;
  }
  get head(): MapperCursor {
    return this.mode === RangeMode.RTL ? this.from : this.to;
  }

  isEqual(other: Range): boolean {
    return this.anchor.isEqualStrict(other.anchor) && this.head.isEqualStrict(other.head);
  }
  /** Whether both ends are one place. */
  get isZero(): boolean {
    return this.from.isEqual(this.to);
  }
  /** Whether both also lean to the same side. */
  get isCaret(): boolean {
    return this.from.isEqualStrict(this.to);
  }
  /** Whether the moving end is the first one. A caret counts as well. */
  get isRtl(): boolean {
    return this.from.isEqualStrict(this.head);
  }
  get isCellRange(): boolean {
    return TableCellIdentity.is(this.from.node) && TableCellIdentity.is(this.to.node);
  }

  /** Whether a cursor stands in the range, its ends included. */
  isIntersects(cursor: CursorLike): boolean {
    return (
      cursor.node.closestRoot === this.from.node.closestRoot &&
      comparePositions(cursor, this.from) !== Ordering.LT &&
      comparePositions(this.to, cursor) !== Ordering.LT
    );
  }

  /** The stretch as if it were selected from its beginning; a caret stays one. */
  normalize(): Range {
    return Range.fromAligned(this.from, this.to);
  }

  static fromNode(node: MapperCursor["node"]): Range {
    return new Range({ node, index: 0 }, { node, index: 0 });
  }

  /** The range from an anchor to a head. The side to which the head leans says whether it lies before or behind. */
  static fromAligned(anchor: CursorLike, head: CursorLike): Range {
    if (new MapperCursor(anchor).isEqualStrict(head)) {
      return new Range(anchor, head, anchor.direction === RIGHT ? RangeMode.MonoRight : RangeMode.MonoLeft);
    }
    if (head.direction === RIGHT) return new Range(anchor, head);
    if (head.direction === LEFT) return new Range(head, anchor, RangeMode.RTL);
    const isReversed = comparePositions(anchor, head) === Ordering.GT;
    return Range.fromAligned(leaning(anchor, isReversed ? RIGHT : LEFT), leaning(head, isReversed ? LEFT : RIGHT));
  }
}

function leaning({ node, index }: CursorLike, direction: CursorDirection): MapperCursor {
  return new MapperCursor(node, index, direction);
}
