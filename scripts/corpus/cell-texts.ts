import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { normalizeFormula } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, WHOLE_SHEET } from "@zorvy/ranges";
import {
  arraysIn,
  cellFormatAt,
  getCellEditText,
  InstructionContext,
  storedTextAt,
  writeCellText,
} from "@zorvy/sheet-operations";
import { testHost } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { readWorkbook } from "@zorvy/workbook/testing";

/** Of a number, its 15 digits come back, and of a time its seconds. */
const DIGITS = 15;
const HALF_SECOND = 0.5 / 86_400;

/**
 * Types into each cell what it gives for editing, as a Russian user would: cell-texts FROM [WORD...]. Names the cells
 * that hold something else then. What stands in several cells of a workbook is typed once. Words pick files by their
 * names.
 */
export default async function cellTexts([from, ...words]: string[]): Promise<void> {
  if (!from) throw new Error("usage: npm run corpus -- cell-texts FROM [WORD...]");
  const isWanted = (name: string) => !words.length || words.some((word) => name.includes(word));
  let [texts, changed] = [0, 0];
  for (const name of readdirSync(from).filter((name) => /\.xlsx$/i.test(name) && isWanted(name))) {
    const read = await readWorkbook(readFileSync(join(from, name)));
    if (!read.ok) continue;
    const typed = new Set<string>();
    read.payload.worksheet.forEach((worksheet, sheet) => {
      worksheet?.sheetData.walk(WHOLE_SHEET, (row, column) => {
        const path: CellPath = [sheet, row, column];
        const text = getCellEditText(read.payload, path, testHost.locale);
        const key = `${cellFormatAt(read.payload, path).formatCode} ${text}`;
        if (!text || typed.has(key)) return;
        typed.add(key);
        const fault = findFault(read.payload, path, text);
        if (fault) console.log(`${name} ${path.join()} ${text}: ${fault}`);
        if (fault) changed++;
      });
    });
    texts += typed.size;
  }
  console.log(`${changed} of ${texts} texts mean something else`);
  if (changed) process.exitCode = 1;
}

function findFault(model: SpreadsheetModel, path: CellPath, text: string): string | undefined {
  const context = new InstructionContext(model, testHost);
  const [sheet, row, column] = path;
  const [array] = arraysIn(model, [sheet, row, column, row, column]);
  const arrayPath = array && !array.isDynamic ? ([sheet, ...array.range] as const) : undefined;
  const written = writeCellText(context, path, text, { arrayPath });
  if (!written.ok) return written.error;
  const [before, after] = [contentOf(model, path), contentOf(context.model, path)];
  if (before === after) return undefined;
  // A text that looks like a number, a date or a boolean becomes one, as it does everywhere.
  if (before === text && (before.toUpperCase() === after || !Number.isNaN(Number(after)))) return undefined;
  const [former, own] = [Number(before), Number(after)];
  const isSame =
    Number(former.toPrecision(DIGITS)) === own || (/\d:\d/.test(text) && Math.abs(former - own) < HALF_SECOND);
  return isSame ? undefined : `${before} → ${after}`;
}

function contentOf(model: SpreadsheetModel, path: CellPath): string {
  const formula = formulaTextAt(model.worksheet[path[0]]!.sheetData, path[1], path[2]);
  if (formula === undefined) return storedTextAt(model, path);
  // Typed anew, an old formula says where it takes one cell of several.
  return normalizeFormula(`=${formula}`).value.replace(/_xlfn\.SINGLE\(([^()]*)\)/g, "$1");
}
