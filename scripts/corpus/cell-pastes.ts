import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { type CellPath, limitRangeToGrid, type RangePath } from "@zorvy/ranges";
import { buildClipboardRange, cellFormatAt, detachCells, hexOfColor, KeptCells } from "@zorvy/sheet-operations";
import { assertSurvivesSaving, runOperation, testHost } from "@zorvy/sheet-operations/testing";
import { runToEnd } from "@zorvy/utils";
import { packModel, type SpreadsheetModel, unpackWorkbook } from "@zorvy/workbook";
import { openWorkbook, readWorkbook, saveWorkbook } from "@zorvy/workbook/testing";
import { findWorkbooks } from "./common/findWorkbooks.ts";

/** Maximum number of copied rows per sheet. */
const MAX_ROWS = 2000;

/**
 * Copies the cells of every sheet in a folder's workbooks to an empty workbook, as if to another window, and saves it:
 * cell-pastes FROM TO [PATTERN]. Reports the workbooks that fail, and for each sheet the first cell that looks
 * different.
 */
export default async function copyWorkbookCells([from, to, pattern = ""]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- cell-pastes FROM TO [PATTERN]");
  mkdirSync(to, { recursive: true });
  const wanted = new RegExp(pattern, "i");
  const counts = { pasted: 0, failed: 0, changed: 0, incomplete: 0 };
  // Failures are reported once, below.
  console.info = console.warn = console.error = () => {};
  for await (const [name, original] of findWorkbooks(from, (name) => wanted.test(name))) {
    const source = await readWorkbook(original);
    if (!source.ok) continue;
    for (const [index, sheet] of source.payload.worksheet.entries()) {
      const area = sheet?.sheetData.usedArea;
      if (!area) continue;
      const path: RangePath = [index, area[0], area[1], Math.min(area[2], area[0] + MAX_ROWS - 1), area[3]];
      try {
        const { model, isIncomplete } = await pasteElsewhere(source.payload, path);
        if (isIncomplete) counts.incomplete++;
        const saved = saveWorkbook(model);
        writeFileSync(join(to, `${index}-${name.replace(/(\.xlsx)?$/i, ".xlsx")}`), saved);
        await assertSurvivesSaving(model, saved);
        const change = findChange(source.payload, path, model);
        if (change) {
          counts.changed++;
          console.log(`changed  ${name} ${index}: ${change}`);
        }
        counts.pasted++;
      } catch (error) {
        const { message, cause = error } = error as Error;
        console.log(
          `FAILED   ${name} ${index}: ${message}\n${(cause as Error).stack?.split("\n").slice(1, 5).join("\n")}`,
        );
        counts.failed++;
      }
    }
  }
  console.log(
    `${counts.pasted} sheets pasted, of which ${counts.incomplete} lack something and ${counts.changed} look otherwise; ${counts.failed} failed`,
  );
  if (counts.failed || counts.changed) process.exitCode = 1;
}

async function pasteElsewhere(source: SpreadsheetModel, path: RangePath) {
  const { model, isIncomplete } = detachCells(source, [path], testHost);
  const detached = runToEnd(unpackWorkbook(runToEnd(packModel(model)))).model;
  const [, ...range] = path;
  const empty = await openWorkbook({ sheets: { Other: "<sheetData/>" } });
  const pasted = runOperation(empty, (context) =>
    new KeptCells(detached, [[0, ...range]]).paste(context, (context, [from]) =>
      buildClipboardRange(context, from!, [0, 0, 0, 0, 0]),
    ),
  );
  return { model: pasted?.model ?? empty, isIncomplete };
}

/**
 * Returns the first cell that looks different. Skips sheets with formulas that have no result yet or with filtered-out
 * rows, which aren't copied.
 */
function findChange(
  source: SpreadsheetModel,
  [sheet, ...range]: RangePath,
  model: SpreadsheetModel,
): string | undefined {
  const { sheetData, autoFilter, tableParts } = source.worksheet[sheet]!;
  if (autoFilter.ref || tableParts.tablePart.length) return undefined;
  const [top, left] = limitRangeToGrid(range);
  let change: string | undefined;
  sheetData.walk(range, (row, col) => {
    const place = [0, row - top, col - left] as const;
    if (sheetData.formulaAt(row, col) || model.worksheet[0]!.sheetData.formulaAt(place[1], place[2])) return false;
    const [was, is] = [describe(source, [sheet, row, col]), describe(model, place)];
    if (was !== is) change = `${was} is ${is} in row ${row + 1}, column ${col + 1}`;
    return change !== undefined;
  });
  return change;
}

/** Returns the displayed text, font and colours of a cell. */
function describe(model: SpreadsheetModel, cell: CellPath): string {
  const { font, fill } = cellFormatAt(model, cell);
  const colors = [font.color, fill.patternFill?.fgColor].map((color) => hexOfColor(model, color));
  return JSON.stringify([testHost.displayedText(model, cell), font.name, font.sz, font.b, ...colors]);
}
