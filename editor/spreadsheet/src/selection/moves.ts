import { limitRangeToGrid, MAX_COLUMNS, MAX_ROWS, type Range, WHOLE_SHEET } from "@zorvy/ranges";
import { type Direction, extendRangeInDirection, getRangeBounds } from "@zorvy/sheet-operations";
import { clamp, isEqual } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { recentEntries } from "../editing/RecentEntries.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { type Cell, CellNavigator } from "./CellNavigator.ts";
import { type SelectionUpdate, selectionStore } from "./SelectionStore.ts";

function mapOfSheet(): CellNavigator {
  return new CellNavigator(sheetsStore.worksheet!, gridDataStore.geometry);
}

const isVertical = (direction: Direction) => direction === "up" || direction === "down";
const isForward = (direction: Direction) => direction === "down" || direction === "right";

/**
 * Selects a cell. For a merged range, selects its cell in the row or column of the move, so that the next move
 * continues in the same line.
 */
function arrive(map: CellNavigator, [row, column]: Cell, direction: Direction): void {
  const [top, left] = map.rangeAt([row, column]);
  selectionStore.selectCell(isVertical(direction) ? [top, column] : [row, left]);
}

/** Selects the cell next to the active one. */
export function moveCursor(direction: Direction): void {
  const map = mapOfSheet();
  arrive(map, map.step(selectionStore.current.activeCell, direction), direction);
}

/** Moves to the edge of the data region around the active cell, or across empty cells to the next data. */
export function jumpToEdge(direction: Direction): void {
  const map = mapOfSheet();
  arrive(map, map.jump(selectionStore.current.activeCell, direction), direction);
}

/** Returns the cell one screen above or below another one. */
function pageFrom([row, column]: Cell, direction: "up" | "down"): Cell {
  const { rs } = gridDataStore;
  const way = direction === "up" ? -1 : 1;
  const target = rs.indexAt(rs.at(row) + way * scrollStore.rows.seen);
  return [clamp(target, 0, MAX_ROWS - 1), column];
}

export function movePage(direction: "up" | "down"): void {
  const { rows } = scrollStore;
  const cell = pageFrom(selectionStore.current.activeCell, direction);
  scrollStore.scrollTo({ y: rows.position + (direction === "up" ? -rows.seen : rows.seen) });
  selectionStore.selectCell(cell);
}

/**
 * Moves the active cell within the selection, like Enter and Tab: at the end of a row or column to the next one, at the
 * end of a range to the next range, and at the end of the last range to the first. If only one cell is selected, moves
 * to the next cell on the sheet.
 */
export function moveCursorInSelection(direction: Direction): void {
  if (selectionStore.isOneCellSelected) {
    leaveCell(direction);
    return;
  }
  const map = mapOfSheet();
  const { ranges, activeCell } = selectionStore.current;
  let { active } = selectionStore.current;
  let cell = activeCell;
  do {
    const range = limitRangeToGrid(ranges[active]!);
    const next = travel(map, range, cell, direction);
    if (next) cell = next;
    else {
      active = (active + (isForward(direction) ? 1 : -1) + ranges.length) % ranges.length;
      cell = cornerOf(map, limitRangeToGrid(ranges[active]!), isForward(direction));
    }
    // Only the first cell of a merged range can be active.
  } while (!isEqual(map.rangeAt(cell).slice(0, 2), cell) && !isEqual(cell, activeCell));
  selectionStore.updateSelections({ ranges, active, activeCell: cell });
  scrollStore.updateScroll(cell);
}

/**
 * Moves from the active cell to the next one. After a row that was filled using Tab, Enter moves to the start of the
 * next row.
 */
function leaveCell(direction: Direction): void {
  const { activeCell, nextRow } = selectionStore.current;
  const map = mapOfSheet();
  let [row, column] = map.step(activeCell, direction);
  if (direction === "down" && nextRow) [row, column] = [Math.max(row, nextRow[0]), nextRow[1]];
  recentEntries.runKeepingEntries(() => {
    arrive(map, [row, column], direction);
    if (direction !== "right") return;
    const next = [Math.min(row + 1, MAX_ROWS - 1), nextRow?.[1] ?? activeCell[1]] as const;
    selectionStore.updateSelections({ ...selectionStore.current, nextRow: next });
  });
}

/** Returns the next visible cell within a range, row by row or column by column, or `undefined` after the last one. */
function travel(map: CellNavigator, range: Range, cell: Cell, direction: Direction): Cell | undefined {
  const axis = isVertical(direction) ? 0 : 1;
  const [along, across]: [Direction, Direction] = isForward(direction)
    ? [direction, axis ? "down" : "right"]
    : [direction, axis ? "up" : "left"];
  const isInside = (line: number | undefined, side: number): line is number =>
    line !== undefined && line >= range[side]! && line <= range[side + 2]!;
  const toCell = (line: number, other: number): Cell => (axis ? [other, line] : [line, other]);
  const next = map.nextVisibleLine(cell[axis], along);
  if (isInside(next, axis)) return toCell(next, cell[1 - axis]!);
  const line = map.nextVisibleLine(cell[1 - axis]!, across);
  return isInside(line, 1 - axis) ? toCell(cornerOf(map, range, isForward(direction))[axis], line) : undefined;
}

/** Returns the first or last visible cell of a range. */
function cornerOf(map: CellNavigator, [top, left, bottom, right]: Range, isFirst: boolean): Cell {
  return isFirst
    ? [map.nextVisibleLine(top - 1, "down") ?? top, map.nextVisibleLine(left - 1, "right") ?? left]
    : [map.nextVisibleLine(bottom + 1, "up") ?? bottom, map.nextVisibleLine(right + 1, "left") ?? right];
}

/** Moves the side of the selection that is opposite to the active cell. */
export function extendSelection(direction: Direction): void {
  const map = mapOfSheet();
  const { selection } = selectionStore;
  const [limit, hidden] = isVertical(direction) ? [MAX_ROWS - 1, map.hiddenRows] : [MAX_COLUMNS - 1, map.hiddenColumns];
  // A merged range at the edge is included or excluded as a whole.
  for (let range = selection; ; ) {
    const next = extendRangeInDirection(selectionStore.current.activeCell, range, direction, limit, hidden);
    if (isEqual(next, range)) return;
    const whole = selectionStore.includeMergedCells(next);
    if (!isEqual(whole, selection)) {
      extendTo(whole, direction);
      return;
    }
    range = next;
  }
}

/** Extends the active range by a jump, and deselects all other ranges. */
export function extendToEdge(direction: Direction): void {
  const map = mapOfSheet();
  extendFarSide(direction, (cell) => map.jump(cell, direction));
}

export function extendPage(direction: "up" | "down"): void {
  extendFarSide(direction, (cell) => pageFrom(cell, direction));
}

function extendFarSide(direction: Direction, move: (cell: Cell) => Cell): void {
  const { selection, activeCell, current } = selectionStore;
  const axis = isVertical(direction) ? 0 : 1;
  if (selection[axis] < 0) return;
  const [behind, ahead] = isForward(direction) ? [axis, axis + 2] : [axis + 2, axis];
  const far = selection[behind]! === activeCell[behind]! ? selection[ahead]! : selection[behind]!;
  const line = move(axis ? [current.activeCell[0], far] : [far, current.activeCell[1]])[axis];
  const sides = [Math.min(line, activeCell[axis]), Math.max(line, activeCell[axis + 2]!)];
  extendTo(selection.with(axis, sides[0]!).with(axis + 2, sides[1]!) as unknown as Range, direction, "rewrite");
}

function extendTo(range: Range, direction: Direction, updateType: SelectionUpdate = "update-current"): void {
  selectionStore.updateSelection(range, { updateType });
  const { selection, activeCell } = selectionStore;
  const axis = isVertical(direction) ? 0 : 1;
  const far = selection[axis] < activeCell[axis] ? selection[axis] : selection[axis + 2]!;
  // Scrolls only in the direction of the key.
  scrollStore.updateScroll(axis ? [-1, far] : [far, -1]);
}

/**
 * Selects the first visible cell of the sheet, or the last used one. With `staysInRow`, moves only within the active
 * row.
 */
export function goToEnd(isFirst: boolean, staysInRow: boolean): void {
  const cell = endOf(mapOfSheet(), isFirst);
  selectionStore.selectCell(staysInRow ? [selectionStore.current.activeCell[0], cell[1]] : cell);
  if (isFirst) scrollToBeginning(staysInRow);
}

/** Scrolls to the start explicitly, because a frozen first cell is always visible. */
function scrollToBeginning(staysInRow: boolean): void {
  scrollStore.scrollTo(staysInRow ? { x: 0 } : { x: 0, y: 0 });
}

/**
 * Extends the selection to the first or last cell of the sheet. When extending to the first cell, the last row and
 * column of the selection stay.
 */
export function extendToEnd(isFirst: boolean, staysInRow: boolean): void {
  const [row, column] = endOf(mapOfSheet(), isFirst);
  const { activeCell, selection } = selectionStore;
  const [top, left] = activeCell;
  const [, , bottom, right] = isFirst && !staysInRow ? limitRangeToGrid(selection) : activeCell;
  const [first, last] = staysInRow ? [top, bottom] : [Math.min(row, top), Math.max(row, bottom)];
  selectionStore.updateSelection([first, Math.min(column, left), last, Math.max(column, right)], {
    updateType: "update-current",
  });
  if (isFirst) scrollToBeginning(staysInRow);
  else scrollStore.updateScroll([staysInRow ? -1 : row, column]);
}

function endOf(map: CellNavigator, isFirst: boolean): Cell {
  const [, , bottom, right] = sheetsStore.worksheet!.sheetData.usedArea ?? [0, 0, 0, 0];
  return cornerOf(map, isFirst ? [0, 0, 0, 0] : [bottom, right, bottom, right], isFirst);
}

/** Extends the active range to whole rows or columns. */
export function selectLines(axis: "rows" | "columns"): void {
  const [top, left, bottom, right] = selectionStore.selection;
  selectionStore.updateSelection(axis === "rows" ? [top, -1, bottom, -1] : [-1, left, -1, right], {
    updateType: "update-current",
  });
}

/** Selects the data region around the selection, or the whole sheet if that is already selected. */
export function selectAll(): void {
  const { selection } = selectionStore;
  const block = getRangeBounds(commandManager.model, [sheetsStore.activeSheetIndex, ...selection], {
    excludeHiddenCells: true,
  }).slice(1) as unknown as Range;
  selectionStore.updateSelection(isEqual(block, selection) ? WHOLE_SHEET : block);
}
