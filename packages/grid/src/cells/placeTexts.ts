/*
 * Turns the visible cells into laid-out texts with coordinates relative to the view's origin. Each
 * row is handled from left to right: a search beside the view for text that reaches in, then the
 * visible columns, then a search on the other side. Merged ranges follow in a pass of their own,
 * because the row pass skips them. Along the way, `cells.markOverflow` records the columns that a
 * text runs into, so the result is both the returned list and a change to `cells`.
 */
import type { Box } from "@zorvy/graphics";
import { CellKind } from "@zorvy/workbook";
import { type CellValue, cellValueAt } from "../formats/CellText.ts";
import type { ResolvedCellFormat } from "../formats/ResolvedCellFormat.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import { findTextOverflow } from "./findTextOverflow.ts";
import { placeEmptyListButton, placeTextWithListButton } from "./placeListButton.ts";
import { type PlacedText, placeChipText, placeText } from "./placeText.ts";
import type { VisibleCells } from "./VisibleCells.ts";

/** Columns outside the view that are searched for text that overflows into it. */
export const MAX_OVERFLOW_COLUMNS = 100;

/** Lays out the text of all cells, and marks the cells that it overflows into, where no grid lines are painted. */
export function placeTexts(cells: VisibleCells): PlacedText[] {
  const { worksheet, view, rows, columns } = cells;
  const { cs } = view.geometry;
  const { sheetData } = worksheet;
  const texts: PlacedText[] = [];
  const [firstColumn, lastColumn] = [columns.indexes[0]!, columns.indexes.at(-1)!];
  // Without a used area this is -1, so the searches beside the view end before their first step.
  const lastUsed = sheetData.usedArea?.[3] ?? -1;

  /** A data bar can replace the value, and the cell editor covers it. */
  const isHidden = (row: number, col: number) =>
    (view.editedCell?.[0] === row && view.editedCell[1] === col) || !!view.conditionAt?.(row, col)?.hidesValue;
  // A hidden value reads as undefined and so takes the same path as an empty cell.
  const valueAt = (row: number, col: number) =>
    isHidden(row, col) ? undefined : cellValueAt(view.model, worksheet, row, col);

  // `row` is a row of the sheet here and in `placeButton`, but a position within `rows` in `add`
  // and `addFromAside`. `col` is a column of the sheet in all four.
  const place = (row: number, col: number, format: ResolvedCellFormat, value: CellValue, box: Box) => {
    const text = cells.formatResolver.textOf(format, value);
    const [chip, listView] = [cells.chipAt(row, col), cells.listViewAt(row, col)];
    if (listView) return placeTextWithListButton(format, text, box, listView, chip);
    return chip ? placeChipText(format, text, box, chip) : placeText(format, text, box);
  };

  const placeButton = (row: number, col: number, format: ResolvedCellFormat, box: Box) => {
    const listView = cells.listViewAt(row, col);
    // The edited cell isn't excluded, so it keeps its button while its value is hidden.
    const isBlank = !view.conditionAt?.(row, col)?.hidesValue && cells.pictureAt(row, col) === undefined;
    if (listView && isBlank) texts.push(placeEmptyListButton(format, box, listView));
  };

  // `col` can lie outside the view, so a text is dropped here if it doesn't reach a visible
  // column.
  const add = (row: number, col: number, format: ResolvedCellFormat, value: CellValue) => {
    const [x, y] = [cs.at(col) - view.origin.x, rows.edges[row]!];
    const height = rows.edges[row + 1]! - y;
    const last = format.horizontal === "centerContinuous" ? lastCentredColumn(cells, row, col) : col;
    const box: Box = { x, y, width: cs.at(last + 1) - view.origin.x - x, height };
    const text = place(rows.indexes[row]!, col, format, value, box);
    if (last > col) cells.markOverflow(row, col, last);
    if (text.overflow) {
      const [toLeft, toRight] = text.overflow;
      const reached = findTextOverflow(
        cells.validated,
        cs,
        rows.indexes[row]!,
        col,
        toLeft,
        toRight,
        view.isPaper ?? false,
      );
      // With visible columns 5 to 9, text from column 2 that reaches only column 4 ends here,
      // before it marks anything.
      if (reached.last < firstColumn || reached.first > lastColumn) return;
      cells.markOverflow(row, reached.first, reached.last);
      const left = cs.at(reached.first) - view.origin.x;
      const right = cs.at(reached.last + 1) - view.origin.x - 1;
      // The overflow is measured from the cell without its grid line, hence the -1. With x = 100,
      // a width of 50 and 30 pixels to the right, the text ends at 179, so it is cut if `right` is
      // 169.
      const isCut = x - toLeft < left || x + box.width + toRight - 1 > right;
      // A line that is too high arrives with a clip as narrow as its own cell. It is replaced even
      // if nothing is cut at the sides, or the overflowing part would disappear.
      if (isCut || text.clip) text.clip = { x: left, y, width: right - left, height: height - 1 };
    } else if (col < firstColumn || col > lastColumn) return;
    texts.push(text);
  };

  /** Adds the nearest text outside the view, if the cells in between are empty. */
  const addFromAside = (row: number, edge: number, step: 1 | -1) => {
    const rowIndex = rows.indexes[row]!;
    // A filled cell at the edge blocks text from further out.
    if (sheetData.kindAt(rowIndex, edge) > CellKind.Blank) return;
    for (
      let col = edge + step, steps = 0;
      col >= 0 && col <= lastUsed && steps < MAX_OVERFLOW_COLUMNS;
      col += step, steps++
    ) {
      const kind = sheetData.kindAt(rowIndex, col);
      // Hidden columns are passed over even if they have content, but they still count as steps.
      if (kind <= CellKind.Blank || cs.isHidden(col)) continue;
      const format = cells.formatOfCell(rowIndex, col);
      const value = valueAt(rowIndex, col);
      if (
        value !== undefined &&
        value !== "" &&
        (kind !== CellKind.Number || format.isText) &&
        !cells.isMergedAt(rowIndex, col)
      )
        add(row, col, format, value);
      // The first filled, visible cell ends the search even if it wasn't added, since it stands in
      // the way of those behind it.
      return;
    }
  };

  for (let row = 0; row < rows.indexes.length; row++) {
    addFromAside(row, firstColumn, -1);
    for (let column = 0; column < columns.indexes.length; column++) {
      if (cells.isMerged(row, column)) continue;
      const [rowIndex, col] = [rows.indexes[row]!, columns.indexes[column]!];
      const value = valueAt(rowIndex, col);
      const format = cells.formatAt(row, column);
      if (value !== undefined && value !== "") add(row, col, format, value);
      else placeButton(rowIndex, col, format, cells.boxAt(row, column));
    }
    addFromAside(row, lastColumn, 1);
  }
  for (const { range } of cells.merges) {
    const rect = getRangeRect(range, view.geometry);
    const box = { ...rect, x: rect.x - view.origin.x, y: rect.y - view.origin.y };
    const format = cells.formatOfCell(range[0], range[1]);
    const value = valueAt(range[0], range[1]);
    if (value === undefined || value === "") {
      placeButton(range[0], range[1], format, box);
      continue;
    }
    const text = place(range[0], range[1], format, value, box);
    // Text in a merged range is cut at its box and doesn't cover neighbours, unlike in `add`.
    if (text.overflow) text.clip = { ...box, width: box.width - 1, height: box.height - 1 };
    if (box.width && box.height) texts.push(text);
  }
  return texts;
}

/** Returns the last of the following empty cells that the text is centred across. */
function lastCentredColumn(cells: VisibleCells, row: number, col: number): number {
  const { worksheet, rows, view } = cells;
  let last = col;
  // Stops at the first cell that has content or another alignment. From column 3, with 4 and 5
  // empty and centred alike and 6 filled, the result is 5. If column 4 already fails, it is `col`
  // itself.
  for (let next = col + 1; next < Math.min(view.geometry.cs.count, col + MAX_OVERFLOW_COLUMNS); next++) {
    const isEmpty = worksheet.sheetData.kindAt(rows.indexes[row]!, next) <= CellKind.Blank;
    if (!isEmpty || cells.formatOfCell(rows.indexes[row]!, next).horizontal !== "centerContinuous") break;
    last = next;
  }
  return last;
}
