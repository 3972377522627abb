import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { comparePositions, Ordering } from "../common/order.ts";
import { CursorDirection, type CursorLike } from "./MapperCursor.ts";
import { MapperCursorWithEdges } from "./MapperCursorWithEdges.ts";
import { NodeRange } from "./NodeRange.ts";
import { RangeBase } from "./RangeBase.ts";

/** Which end of a range moves. In the last two modes, both ends have the same direction, as in a caret. */
export const RangeMode = { LTR: 0, RTL: 1, MonoLeft: 2, MonoRight: 3 } as const;
export type RangeMode = (typeof RangeMode)[keyof typeof RangeMode];

const { LEFT, RIGHT } = CursorDirection;

/**
 * A selected range, from the `anchor`, where the selection started, to the `head`, which moves. `from` and `to` are the
 * same two positions in document order.
 */
export class Range extends RangeBase<MapperCursorWithEdges> {
  readonly mode: RangeMode;

  /** `from` must not be after `to`: use `fromAligned` if the order isn't known. */
  constructor(from: CursorLike, to: CursorLike, mode: RangeMode = RangeMode.LTR) {
    super(
      MapperCursorWithEdges.withDirection(from, mode === RangeMode.MonoRight ? RIGHT : LEFT),
      MapperCursorWithEdges.withDirection(to, mode === RangeMode.MonoLeft ? LEFT : RIGHT),
    );
    this.mode = mode;
  }

  get anchor(): MapperCursorWithEdges {
    return this.mode === RangeMode.RTL ? this.to : this.from;
  }
  get head(): MapperCursorWithEdges {
    return this.mode === RangeMode.RTL ? this.from : this.to;
  }

  override isEdge(cursor: CursorLike): boolean {
    return this.from.isEqualStrict(cursor) || this.to.isEqualStrict(cursor);
  }
  override isEqual(other: Range): boolean {
    return this.anchor.isEqualStrict(other.anchor) && this.head.isEqualStrict(other.head);
  }
  /** Whether both ends are the same position. */
  override get isZero(): boolean {
    return this.from.isEqual(this.to);
  }
  /** Whether both ends are the same position with the same direction. */
  get isCaret(): boolean {
    return this.from.isEqualStrict(this.to);
  }
  /** Whether the moving end is the first one. Also true for a caret. */
  get isRtl(): boolean {
    return this.from.isEqualStrict(this.head);
  }
  get isMono(): boolean {
    return this.mode === RangeMode.MonoLeft || this.mode === RangeMode.MonoRight;
  }
  get isCellRange(): boolean {
    return this.from.isCellCursor && this.to.isCellCursor;
  }
  get isTextRange(): boolean {
    return this.from.isTextCursor && this.to.isTextCursor;
  }

  /** Whether a cursor is in the range or at one of its ends. */
  isIntersects(cursor: CursorLike): boolean {
    return (
      cursor.node.closestRoot === this.from.node.closestRoot &&
      comparePositions(cursor, this.from) !== Ordering.LT &&
      comparePositions(this.to, cursor) !== Ordering.LT
    );
  }

  toNodeRange(): NodeRange {
    return new NodeRange(this.from.node, this.to.node);
  }

  /** Returns the same range with its head at the end. A caret stays a caret. */
  normalize(): Range {
    return Range.fromAligned(this.from, this.to);
  }

  static fromNode(node: ModelTreeNode): Range {
    return new Range({ node, index: 0 }, { node, index: 0 });
  }
  static fromNodeRange({ from, to }: NodeRange): Range {
    return new Range({ node: from, index: 0 }, { node: to, index: 0 });
  }
  static fromLightCursorRange({ from, to }: { from: CursorLike; to: CursorLike }): Range {
    return new Range(from, to);
  }

  /**
   * Returns the range from an anchor to a head. The direction of the head determines whether the head comes first.
   * Without a direction, the positions are compared.
   */
  static fromAligned(anchor: CursorLike, head: CursorLike): Range {
    if (new MapperCursorWithEdges(anchor).isEqualStrict(head)) {
      return new Range(anchor, head, anchor.direction === RIGHT ? RangeMode.MonoRight : RangeMode.MonoLeft);
    }
    if (head.direction === RIGHT) return new Range(anchor, head);
    if (head.direction === LEFT) return new Range(head, anchor, RangeMode.RTL);
    return Range.fromAligned(...arrangeCursors(anchor, head));
  }
}

/** The relation of a range to another one: separate, overlapping its start or its end, around it, or inside it. */
export const RangeRelation = { Apart: -2, OverStart: -1, Equal: 0, OverEnd: 1, Around: 2, Inside: 3 } as const;
export type RangeRelation = (typeof RangeRelation)[keyof typeof RangeRelation];

/**
 * Compares two ranges, and their starts and ends. The orders are `null` if the ranges are in different texts, such as
 * the body and a header.
 */
export function compareRanges(
  a: Range,
  b: Range,
): { intersection: RangeRelation; ordFrom: Ordering | null; ordTo: Ordering | null } {
  const { Apart, OverStart, Equal, OverEnd, Around, Inside } = RangeRelation;
  if (a.from.node.closestRoot !== b.from.node.closestRoot) return { intersection: Apart, ordFrom: null, ordTo: null };
  const [ordFrom, ordTo] = [comparePositions(a.from, b.from), comparePositions(a.to, b.to)];
  const isApart = comparePositions(a.to, b.from) === Ordering.LT || comparePositions(b.to, a.from) === Ordering.LT;
  const relationOf = () => {
    if (isApart) return Apart;
    if (ordFrom === ordTo) return ordFrom === Ordering.EQ ? Equal : ordFrom === Ordering.LT ? OverStart : OverEnd;
    return ordFrom === Ordering.LT || ordTo === Ordering.GT ? Around : Inside;
  };
  return { intersection: relationOf(), ordFrom, ordTo };
}

/** Returns the two cursors in the given order, with directions towards each other. */
export function arrangeCursors(a: CursorLike, b: CursorLike): [MapperCursorWithEdges, MapperCursorWithEdges] {
  const isReversed = comparePositions(a, b) === Ordering.GT;
  return [
    MapperCursorWithEdges.withDirection(a, isReversed ? RIGHT : LEFT),
    MapperCursorWithEdges.withDirection(b, isReversed ? LEFT : RIGHT),
  ];
}
