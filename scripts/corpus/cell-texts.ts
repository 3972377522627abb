import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { normalizeFormula } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, WHOLE_SHEET } from "@zorvy/ranges";
import {
  cellFormatAt,
  findArrayFormulas,
  getCellEditText,
  InstructionContext,
  storedTextAt,
  writeCellText,
} from "@zorvy/sheet-operations";
import { testHost } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { readWorkbook } from "@zorvy/workbook/testing";

/** Editing preserves 15 digits of a number and the seconds of a time. */
const DIGITS = 15;
const HALF_SECOND = 0.5 / 86_400;

/**
 * Enters the text that each cell shows for editing again, as in the Russian interface: cell-texts FROM [WORD...].
 * Reports the cells whose content changes. Equal texts of a workbook are entered only once. Words select files by their
 * names.
 */
export default async function reenterCellTexts([from, ...words]: string[]): Promise<void> {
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
  const [array] = findArrayFormulas(model, [sheet, row, column, row, column]);
  const arrayPath = array && !array.isDynamic ? ([sheet, ...array.range] as const) : undefined;
  const written = writeCellText(context, path, text, { arrayPath });
  if (!written.ok) return written.error;
  const [before, after] = [contentOf(model, path), contentOf(context.model, path)];
  if (before === after) return undefined;
  // Text that looks like a number, date or boolean is converted when it is entered, as everywhere.
  if (before === text && (before.toUpperCase() === after || !Number.isNaN(Number(after)))) return undefined;
  const [former, own] = [Number(before), Number(after)];
  const isSame =
    Number(former.toPrecision(DIGITS)) === own || (/\d:\d/.test(text) && Math.abs(former - own) < HALF_SECOND);
  return isSame ? undefined : `${before} → ${after}`;
}

function contentOf(model: SpreadsheetModel, path: CellPath): string {
  const formula = formulaTextAt(model.worksheet[path[0]]!.sheetData, path[1], path[2]);
  if (formula === undefined) return storedTextAt(model, path);
  // An old formula that is entered again explicitly contains the implicit intersection.
  return normalizeFormula(`=${formula}`).value.replace(/_xlfn\.SINGLE\(([^()]*)\)/g, "$1");
}
