import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { comparePositions, Ordering } from "../common/order.ts";
import { CursorDirection, type CursorLike } from "./MapperCursor.ts";
import { MapperCursorWithEdges } from "./MapperCursorWithEdges.ts";
import { NodeRange } from "./NodeRange.ts";
import { RangeBase } from "./RangeBase.ts";

/** Which end of a range moves. In the last two both ends lean to one side, as those of a caret do. */
export const RangeMode = { LTR: 0, RTL: 1, MonoLeft: 2, MonoRight: 3 } as const;
export type RangeMode = (typeof RangeMode)[keyof typeof RangeMode];

const { LEFT, RIGHT } = CursorDirection;

/**
 * A selection: from the place where it began, the `anchor`, to the one that moves, the `head`. `from` and `to` are the
 * same two in the order of the document.
 */
export class Range extends RangeBase<MapperCursorWithEdges> {
  readonly mode: RangeMode;

  /** `from` must not come after `to`: see `fromAligned`. */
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
  /** Whether both ends are one place. */
  override get isZero(): boolean {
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
  get isMono(): boolean {
    return this.mode === RangeMode.MonoLeft || this.mode === RangeMode.MonoRight;
  }
  get isCellRange(): boolean {
    return this.from.isCellCursor && this.to.isCellCursor;
  }
  get isTextRange(): boolean {
    return this.from.isTextCursor && this.to.isTextCursor;
  }

  /** Whether a cursor stands in the range, its ends included. */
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

  /** The stretch as if it were selected from its beginning; a caret stays one. */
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

  /** The range from an anchor to a head. The side to which the head leans says whether it lies before or behind. */
  static fromAligned(anchor: CursorLike, head: CursorLike): Range {
    if (new MapperCursorWithEdges(anchor).isEqualStrict(head)) {
      return new Range(anchor, head, anchor.direction === RIGHT ? RangeMode.MonoRight : RangeMode.MonoLeft);
    }
    if (head.direction === RIGHT) return new Range(anchor, head);
    if (head.direction === LEFT) return new Range(head, anchor, RangeMode.RTL);
    return Range.fromAligned(...arrangeCursors(anchor, head));
  }
}

/** How a range lies to another one: before or behind it, over its start or its end, around it or in it. */
export const RangeRelation = { Apart: -2, OverStart: -1, Equal: 0, OverEnd: 1, Around: 2, Inside: 3 } as const;
export type RangeRelation = (typeof RangeRelation)[keyof typeof RangeRelation];

/**
 * Compares a range with another one, and the starts and the ends of the two. Those of different stories have no order.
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

/** The two cursors, leaning towards each other. */
export function arrangeCursors(a: CursorLike, b: CursorLike): [MapperCursorWithEdges, MapperCursorWithEdges] {
  const isReversed = comparePositions(a, b) === Ordering.GT;
  return [
    MapperCursorWithEdges.withDirection(a, isReversed ? RIGHT : LEFT),
    MapperCursorWithEdges.withDirection(b, isReversed ? LEFT : RIGHT),
  ];
}
