import { Initable, service } from "@zorvy/signals";
import {
  CursorDirection,
  type CursorLike,
  type MapperCursor,
  ParagraphGlyphIdentity,
  type Range,
  TableCellIdentity,
} from "@zorvy/zizove";
import { editorSelection } from "../places/EditorSelection.ts";
import { characterAfter, placeAfter, startOf, toCaret } from "../places/places.ts";
import { cellOf } from "../places/TableRect.ts";
import { cellsBetween, normalizeSelection, tableApartFrom } from "./normalizeSelection.ts";

/** The two places that a selection was made between. It may cover more than that: whole cells, and whole tables. */
export interface SelectionEnds {
  readonly anchor: MapperCursor;
  /** The end that moves. */
  readonly focusPointer: MapperCursor;
  /** What moves up and down keep: so far from the left of the column, at zoom 1. */
  readonly preservedX?: number;
}

/** Remembers how the user has made the selection, until another one is set. */
export class SelectionFocusStore extends Initable {
  #kept: { readonly ranges: readonly Range[]; readonly ends: SelectionEnds } | undefined;

  override init(): void {
    super.init();
    this.onDestroy(editorSelection.onSet(() => (this.#kept = undefined)));
  }

  get ends(): SelectionEnds {
    const { ranges, first, last } = editorSelection;
    if (this.#kept?.ranges === ranges) return this.#kept.ends;
    const anchor = placeOf(first.anchor, last.head);
    const focusPointer = placeOf(last.head, first.anchor);
    if (!this.#kept) return { anchor, focusPointer };
    // It has followed an edit. Where a line ends, only the side tells that the focus is on the next one.
    const { focusPointer: former, preservedX } = this.#kept.ends;
    const isInFront = former.direction === CursorDirection.LEFT;
    return { anchor, focusPointer: isInFront ? characterAfter(focusPointer).from : focusPointer, preservedX };
  }

  /** Selects from one place to another, or else the ranges that stand for that. */
  select(ends: SelectionEnds, ranges = normalizeSelection(ends.anchor, ends.focusPointer)): void {
    const isSame = rangeListsEqual(ranges, editorSelection.ranges);
    if (!isSame || ranges[0]!.isCaret) editorSelection.select(ranges);
    this.#kept = { ranges: editorSelection.ranges, ends };
  }

  /** Moves the end of the selection. */
  extendSelection(head: MapperCursor, preservedX?: number): void {
    this.select({ anchor: this.ends.anchor, focusPointer: head, preservedX });
  }
}

export const selectionFocusStore = service(SelectionFocusStore);

/**
 * Where the caret stands for one of the ends of a range. Behind a paragraph's mark is the beginning of the next
 * paragraph.
 */
export function placeOf(end: CursorLike, other: CursorLike): MapperCursor {
  if (TableCellIdentity.is(end.node)) return startOf(end.node);
  const isBehindMark = end.direction === CursorDirection.RIGHT && ParagraphGlyphIdentity.is(end.node);
  const next = isBehindMark ? placeAfter(end) : undefined;
  // Text within a cell would otherwise become a selection of several cells, or of all of the table.
  const isApart =
    !next || cellsBetween(end, next) || (tableApartFrom(end, next) && cellOf(end.node) === cellOf(other.node));
  return isApart ? toCaret(end) : next;
}

function rangeListsEqual(a: readonly Range[], b: readonly Range[]): boolean {
  return a.length === b.length && a.every((range, index) => range.isEqual(b[index]!));
}
