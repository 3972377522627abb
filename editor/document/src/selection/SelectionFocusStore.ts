import { Initable, service } from "@zorvy/signals";
import {
  CursorDirection,
  type CursorLike,
  type MapperCursor,
  ParagraphGlyphIdentity,
  type Range,
  TableCellIdentity,
} from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { type StableCursor, stableCursors } from "../instructions/StableCursors.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { isCursorInDocument } from "../positions/FollowedRanges.ts";
import { nextPosition, startOf, toCaretPosition } from "../positions/positions.ts";
import { cellOf } from "../positions/TableRect.ts";
import { differentCellsOf, normalizeSelection, tableExcluding } from "./normalizeSelection.ts";

/** The two positions between which the user selected. The selection can cover more: whole cells and tables. */
export interface SelectionEnds {
  readonly anchor: MapperCursor;
  /** The end that moves when the selection is extended. */
  readonly focusPointer: MapperCursor;
  /** The horizontal position that moves up and down preserve, relative to the left edge of the column, at zoom 1. */
  readonly preservedX?: number | undefined;
}

/** Remembers the ends of the selection until another one is set. Both move with the text around them. */
export class SelectionFocusStore extends Initable {
  #anchor: StableCursor | undefined;
  #focusPointer: StableCursor | undefined;
  #preservedX: number | undefined;

  override init(): void {
    super.init();
    this.onDestroy(editorSelection.onSet(() => this.#keep(undefined)));
  }

  get ends(): SelectionEnds {
    const { first, last } = editorSelection;
    const find = (kept: StableCursor | undefined, end: CursorLike, other: CursorLike) =>
      kept && isCursorInDocument(fileStore.document!, kept)
        ? toCaretPosition(kept.cursor)
        : caretPositionOf(end, other);
    return {
      anchor: find(this.#anchor, first.anchor, last.head),
      focusPointer: find(this.#focusPointer, last.head, first.anchor),
      preservedX: this.#preservedX,
    };
  }

  /** Selects between two positions. `ranges` can override what is selected for them. */
  select(ends: SelectionEnds, ranges = normalizeSelection(ends.anchor, ends.focusPointer)): void {
    const isSame = rangeListsEqual(ranges, editorSelection.ranges);
    if (!isSame || ranges[0]!.isCaret) editorSelection.select(ranges);
    this.#keep(ends);
  }

  #keep(ends: SelectionEnds | undefined): void {
    for (const kept of [this.#anchor, this.#focusPointer]) if (kept) stableCursors.release(kept);
    this.#anchor = ends && stableCursors.keep(ends.anchor);
    this.#focusPointer = ends && stableCursors.keep(ends.focusPointer);
    this.#preservedX = ends?.preservedX;
  }

  /** Moves the focus end of the selection. */
  extendSelection(head: MapperCursor, preservedX?: number): void {
    this.select({ anchor: this.ends.anchor, focusPointer: head, preservedX });
  }
}

export const selectionFocusStore = service(SelectionFocusStore);

/**
 * Returns the caret position for one end of a range. After a paragraph mark, that is the start of the next paragraph.
 */
export function caretPositionOf(end: CursorLike, other: CursorLike): MapperCursor {
  if (TableCellIdentity.is(end.node)) return startOf(end.node);
  const isBehindMark = end.direction === CursorDirection.RIGHT && ParagraphGlyphIdentity.is(end.node);
  const next = isBehindMark ? nextPosition(end) : undefined;
  // Keeps the end in its cell, because a selection that extends into another cell covers whole cells or the whole
  // table.
  const isApart =
    !next || differentCellsOf(end, next) || (tableExcluding(end, next) && cellOf(end.node) === cellOf(other.node));
  return isApart ? toCaretPosition(end) : next;
}

function rangeListsEqual(a: readonly Range[], b: readonly Range[]): boolean {
  return a.length === b.length && a.every((range, index) => range.isEqual(b[index]!));
}
