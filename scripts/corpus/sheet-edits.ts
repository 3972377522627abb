import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { crc32 } from "node:zlib";
import {
  assertSurvivesSaving,
  editAtRandom,
  generatedWorkbooks,
  randomShifts,
  rearrangeAtRandom,
} from "@zorvy/sheet-operations/testing";
import { readWorkbook, saveWorkbook } from "@zorvy/workbook/testing";
import { changesBetween } from "./common/changesBetween.ts";
import { compareShifts, type Shifted } from "./common/compareShifts.ts";
import { findWorkbooks } from "./common/findWorkbooks.ts";

/**
 * Runs 200 operations at random positions of every workbook of a folder and of some generated ones, and saves it:
 * sheet-edits FROM TO [SEED] [shifts] [PATTERN]. Before that, it sorts, cuts and moves cells, after which each number
 * must still be in the same row as before and included in its total. Reports workbooks that fail, with their seed and
 * step. With "shifts", it only inserts and deletes rows and columns and renames sheets, and compares the results with
 * those of LibreOffice. This runs only 20 operations, because after 200 deletions few formulas are left.
 */
export default async function editWorkbooksAtRandom([from, to, ...words]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- sheet-edits FROM TO [SEED] [shifts] [PATTERN]");
  const seed = /^\d+$/.test(words[0] ?? "") ? Number(words.shift()) : 0;
  const onlyShifts = words[0] === "shifts" && !!words.shift();
  const edits = onlyShifts ? { count: 20, operations: randomShifts } : { count: 200 };
  const shifted: Shifted[] = [];
  const wanted = new RegExp(words[0] ?? "", "i");
  // LibreOffice needs files, which generated workbooks don't have.
  const isWanted = (name: string) => wanted.test(name) && !(onlyShifts && name in generatedWorkbooks);
  const counts = { saved: 0, failed: 0, refused: 0 };
  mkdirSync(to, { recursive: true });
  // Failures are reported once, below.
  console.info = console.warn = console.error = () => {};
  for await (const [name, original] of findWorkbooks(from, isWanted)) {
    const model = await readWorkbook(original);
    if (!model.ok || !model.payload.worksheet.some((sheet) => sheet)) {
      counts.refused++;
      continue;
    }
    try {
      if (!onlyShifts) rearrangeAtRandom(model.payload, { seed: crc32(name) + seed, count: 60 });
      const { edited, undone, commands } = editAtRandom(model.payload, { seed: crc32(name) + seed, ...edits });
      // Compares with a save of the opened workbook, because opening may have repaired it.
      const [change] = changesBetween(saveWorkbook(model.payload), saveWorkbook(undone));
      if (change) throw new Error(`After undoing all, the save differs in ${change}`);
      const saved = saveWorkbook(edited);
      writeFileSync(join(to, name), saved);
      const instructions = onlyShifts ? commands.flatMap(({ bundle }) => bundle) : [];
      shifted.push({ original: join(from, name), saved: join(to, name), instructions });
      await assertSurvivesSaving(edited, saved);
      counts.saved++;
    } catch (error) {
      const { message, cause = error } = error as Error;
      console.log(`FAILED   ${name}: ${message}\n${(cause as Error).stack?.split("\n").slice(1, 5).join("\n")}`);
      counts.failed++;
    }
  }
  console.log(`${counts.saved} files saved, ${counts.failed} failed; ${counts.refused} files refused`);
  const agrees = !onlyShifts || (await compareShifts(shifted));
  if (counts.failed || !agrees) process.exitCode = 1;
}
