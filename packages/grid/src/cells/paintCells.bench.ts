/*
 * Measures how long it takes to paint 50 rows of a large sheet, once for rows that keep changing
 * and once for the same rows each time. The workbook is generated and opened a single time while
 * the module loads, so that work isn't part of a run. Each run works out the row and column
 * offsets again and calls `paintCells` with a context whose methods do nothing.
 */
import { type DrawingContext, fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { cellText } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { columnOffsets, rowOffsets } from "../geometry/SheetGeometry.ts";
import { paintCells } from "./paintCells.ts";

service.override(fontRuler, FileRuler);

const ROWS = 2000;
const COLUMNS = 40;
const SEEN_ROWS = 50;
const UNITS = { digitWidth: 7, rowHeight: 20 };

const styles = `<fonts><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts>
  <fills><fill/><fill><patternFill patternType="solid"><fgColor rgb="FFFFF2CC"/></patternFill></fill></fills>
  <borders><border/><border><left style="thin"/><right style="thin"/><top style="thin"/><bottom style="thin"/></border></borders>
  <cellXfs><xf/><xf fontId="1" fillId="1"/><xf numFmtId="4" borderId="1"/><xf numFmtId="14"/><xf><alignment wrapText="1"/></xf></cellXfs>`;

/** Strings, numbers, dates and wrapped text, all with different values. */
function cellAt(row: number, col: number): string {
  // The factors are large, so no two cells of the sheet get the same `value`. Row 1, column 1
  // gives 7919 + 104,729 = 112,648, which is stored as 1126.48.
  const [place, value] = [cellText(row, col), row * 7919 + col * 104_729];
  if (col % 4 === 0) return `<c r="${place}" s="1" t="str"><v>Оплата № ${value}</v></c>`;
  if (col % 4 === 1) return `<c r="${place}" s="2"><v>${value / 100}</v></c>`;
  if (col % 4 === 2) return `<c r="${place}" s="3"><v>${value % 50_000}</v></c>`;
  return `<c r="${place}" s="4" t="str"><v>счёт ${value % 1000} от ${col}</v></c>`;
}

const rows = Array.from({ length: ROWS }, (_, row) => {
  const cells = Array.from({ length: COLUMNS }, (_, col) => cellAt(row, col));
  return `<row r="${row + 1}">${cells.join("")}</row>`;
});
const model = await openWorkbook({ styles, sheets: { A: `<sheetData>${rows.join("")}</sheetData>` } });

/** Paints nothing, so that only our own code is measured. */
const nothing = Object.fromEntries(
  ["save", "restore", "beginPath", "rect", "clip", "fillRect", "drawText", "translate", "scale", "rotate"].map(
    (name) => [name, () => {}],
  ),
);
/**
 * Only the methods named above exist. A sheet that needed another one, such as `roundRect` for a
 * chip, would throw.
 */
const context = { ...nothing, pixelSize: 1 } as unknown as DrawingContext;

function paintFrom(model: SpreadsheetModel, top: number): void {
  const worksheet = model.worksheet[0]!;
  const cs = columnOffsets(worksheet, UNITS, 0);
  const rs = rowOffsets(worksheet.sheetData, worksheet.sheetFormatPr, UNITS);
  const origin = { x: cs.at(0), y: rs.at(top) };
  // Both ends are included: `top` 0 gives rows 0 to 49.
  const range = [top, 0, top + SEEN_ROWS - 1, COLUMNS - 1] as const;
  paintCells(context, { model, sheet: 0, geometry: { cs, rs }, origin, range, showsGridLines: true });
}

let next = 0;

export default [
  {
    name: "2000 cells of a sheet, seen for the first time",
    limit: 25,
    rounds: 21,
    // `next` grows before painting, so the first run starts at row 50. The 39th run reaches 1950,
    // which wraps to row 0, so the last rows painted are 1900 to 1949.
    run: () => paintFrom(model, (next += SEEN_ROWS) % (ROWS - SEEN_ROWS)),
  },
  { name: "the same cells once more", limit: 8, rounds: 21, run: () => paintFrom(model, 0) },
] satisfies Benchmark[];
