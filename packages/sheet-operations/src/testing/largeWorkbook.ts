import type { AppliedBundle } from "@zorvy/instructions";
import { columnName } from "@zorvy/ranges";
import { type CellNode, CellStore, type SpreadsheetModel, StringList } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { InstructionContext } from "../context/InstructionContext.ts";
import { testHost } from "./runOperation.ts";

export const [LARGE_ROWS, LARGE_COLUMNS] = [50_000, 20];

let large: Promise<SpreadsheetModel> | undefined;

/** Returns a workbook for benchmarks with a million cells in several formats, 100,000 formulas and 50,000 strings. */
export function largeWorkbook(): Promise<SpreadsheetModel> {
  return (large ??= buildLargeWorkbook());
}

/** Builds a new copy of the large workbook that shares no data with the others. */
export async function buildLargeWorkbook(): Promise<SpreadsheetModel> {
  const formats = [0, 1, 2, 3, 4].map((id) => `<xf numFmtId="${id}"/>`).join("");
  const model = await openWorkbook({ styles: `<fonts><font/></fonts><cellXfs>${formats}</cellXfs>` });
  const sheetData = new CellStore();
  for (let col = 0; col < LARGE_COLUMNS; col++) {
    for (let row = 0; row < LARGE_ROWS; row++) sheetData.setCell(row, col, cellAt(row, col));
  }
  const si = StringList.of(Array.from({ length: LARGE_ROWS }, (_, at) => `Строка ${at}`));
  return { ...model, sst: { ...model.sst, si }, worksheet: [{ ...model.worksheet[0]!, sheetData }] };
}

/** Runs an operation as in the app, without the checks of `runOperation`. */
export function commit(model: SpreadsheetModel, operate: (context: InstructionContext) => unknown): AppliedBundle {
  const context = new InstructionContext(model, testHost);
  operate(context);
  return context.finish()!;
}

function cellAt(row: number, col: number): CellNode {
  const s = 1 + (col % 4);
  if (col < 5) return { s, t: "s", v: { v_: `${(row * 7 + col) % LARGE_ROWS}` } };
  const f = col < 18 ? undefined : { v_: `SUM(F${row + 1}:${columnName(col - 1)}${row + 1})` };
  return { s, f, v: { v_: `${(row * col) / 100}` } };
}
