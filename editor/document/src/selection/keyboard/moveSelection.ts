import type { MapperCursor } from "@zorvy/zizove";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { cursorAfter, endOf, startOf } from "../../positions/positions.ts";
import { caretRange, compareCursors, rangeBetween } from "../../positions/rangeBetween.ts";
import { cellOf } from "../../positions/TableRect.ts";
import { differentCellsOf, findNearCell, getRangesBetweenCells, tableExcluding } from "../normalizeSelection.ts";
import { caretPositionOf, selectionFocusStore } from "../SelectionFocusStore.ts";
import { selectionReveal } from "../screen/SelectionReveal.ts";
import { byCharacter, byLine, byParagraph, byWord, type CaretMove, type StepDirection } from "./moveTargets.ts";

/** Moves the caret. If text is selected, starts from the end in the direction of the move. */
export function moveCaret(move: CaretMove, step: StepDirection): void {
  const { caret, first, last } = editorSelection;
  const from = caret ?? (step > 0 ? caretPositionOf(last.to, first.from) : caretPositionOf(first.from, last.to));
  const target = !caret && move === byCharacter ? undefined : move(from, step, selectionFocusStore.ends.preservedX);
  const cursor = target?.cursor ?? from;
  selectionFocusStore.select({ anchor: cursor, focusPointer: cursor, preservedX: target?.preservedX }, [
    caretRange(cursor),
  ]);
}

/**
 * Extends the selection. Moves cell by cell if cells are selected, and across a table in one step if all of it is
 * selected.
 */
export function extendSelectionBy(move: CaretMove, step: StepDirection): void {
  const { anchor, focusPointer, preservedX } = selectionFocusStore.ends;
  if (editorSelection.kind === "cells" && [byCharacter, byWord, byLine].includes(move)) {
    moveCellRangesSelection(anchor, focusPointer, move === byLine ? step : 0, move === byLine ? 0 : step);
  } else {
    const edgeOf = step > 0 ? endOf : startOf;
    const table = differentCellsOf(anchor, focusPointer) ? undefined : tableExcluding(focusPointer, anchor);
    const target = move(table ? edgeOf(table) : focusPointer, step, preservedX);
    const head = target.cursor ?? edgeOf(focusPointer.node.closestRoot);
    const cell = cellOf(focusPointer.node);
    const rest = cell === cellOf(anchor.node) && leavesCell(move, focusPointer, head) ? edgeOf(cell!) : head;
    selectionFocusStore.extendSelection(compareCursors(rest, focusPointer) ? rest : head, target.preservedX);
  }
  selectionReveal.revealFocus();
}

/**
 * Whether a move would select other cells or the whole table, although the user may only want the rest of the cell.
 * Moving by lines extends the selection to other cells on purpose.
 */
function leavesCell(move: CaretMove, from: MapperCursor, to: MapperCursor): boolean {
  if (![byLine, byParagraph].includes(move)) return false;
  return tableExcluding(from, to) !== undefined || (move === byParagraph && differentCellsOf(from, to) !== undefined);
}

/** Selects the whole story of the caret, without scrolling. */
export function selectAll(): void {
  const story = editorSelection.first.from.node.closestRoot;
  editorSelection.select(rangeBetween(startOf(story), cursorAfter(endOf(story).node)));
  selectionReveal.cancel();
}

function moveCellRangesSelection(anchor: MapperCursor, head: MapperCursor, down: number, right: number): void {
  const [fixed, moving] = differentCellsOf(anchor, head) ?? [cellOf(head.node)!, cellOf(head.node)!];
  const next = findNearCell(moving, down, right);
  if (next) selectionFocusStore.select({ anchor, focusPointer: startOf(next) }, getRangesBetweenCells(fixed, next));
}
