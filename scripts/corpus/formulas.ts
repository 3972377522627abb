import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Calculation, loadDistributionFunctions } from "@zorvy/calculation";
import { removeResults } from "@zorvy/calculation/testing";
import { InstructionContext, processCalculationResult } from "@zorvy/sheet-operations";
import { testHost } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { readWorkbook, saveWorkbook } from "@zorvy/workbook/testing";

/**
 * Opens every workbook of a folder, removes the results of its formulas, calculates them again and saves: formulas FROM
 * TO [kept] [WORD...]. With "kept", the old results stay until they are recalculated, and those that become errors are
 * reported. Words select files by their names.
 */
export default async function recalculateWorkbooks([from, to, ...words]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- formulas FROM TO [kept] [WORD...]");
  const isKept = words[0] === "kept";
  const wanted = isKept ? words.slice(1) : words;
  const isWanted = (name: string) => !wanted.length || wanted.some((word) => name.includes(word));
  await loadDistributionFunctions();
  mkdirSync(to, { recursive: true });
  let count = 0;
  for (const name of readdirSync(from).filter((name) => /\.xlsx$/i.test(name) && isWanted(name))) {
    const read = await readWorkbook(readFileSync(join(from, name)));
    if (!read.ok) continue;
    const start = performance.now();
    const before = isKept ? read.payload : removeResults(read.payload);
    const calculation = new Calculation(before, { locale: "en", now: () => Date.now() / 86_400_000 + 25_569 });
    calculation.markAllDue();
    calculation.run();
    const time = performance.now() - start;
    const context = new InstructionContext(before, testHost);
    processCalculationResult(context, calculation.takeResults());
    const after = context.finish()?.model ?? before;
    writeFileSync(join(to, name), saveWorkbook(after));
    count += calculation.formulaCount;
    if (time > 1000) console.log(`${name}: ${Math.round(time)} ms for ${calculation.formulaCount} formulas`);
    if (isKept) nameNewErrors(name, before, after);
  }
  console.log(`${count} formulas calculated`);
}

function nameNewErrors(name: string, before: SpreadsheetModel, after: SpreadsheetModel): void {
  before.worksheet.forEach((worksheet, sheet) => {
    worksheet?.sheetData.walkFormulas((row, col) => {
      const [old, own] = [worksheet.sheetData.cell(row, col)!, after.worksheet[sheet]!.sheetData.cell(row, col)!];
      if (own.t !== "e" || old.t === "e" || !old.v) return;
      console.log(
        `${name} ${after.workbook.sheets.sheet[sheet]!.name}!${own.r} =${own.f?.v_}: ${old.v.v_} is ${own.v?.v_} now`,
      );
    });
  });
}
