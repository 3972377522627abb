import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { crc32 } from "node:zlib";
import { loadDistributionFunctions } from "@zorvy/calculation";
import { findChangedResults } from "@zorvy/calculation/testing";
import { readWorkbook, saveWorkbook } from "@zorvy/workbook/testing";
import { findWorkbooks } from "./common/findWorkbooks.ts";

/**
 * Runs 200 commands that don't change values at random positions of every workbook of a folder and of some generated
 * ones, undoes half of them, and saves the workbook: results FROM TO [SEED] [PATTERN]. Reports formulas whose result
 * has changed.
 */
export default async function checkUnchangedResults([from, to, ...words]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- results FROM TO [SEED] [PATTERN]");
  const seed = /^\d+$/.test(words[0] ?? "") ? Number(words.shift()) : 0;
  const wanted = new RegExp(words[0] ?? "", "i");
  await loadDistributionFunctions();
  mkdirSync(to, { recursive: true });
  const counts = { saved: 0, changed: 0 };
  // Failures are reported once, below.
  console.info = console.warn = console.error = () => {};
  for await (const [name, original] of findWorkbooks(from, (name) => wanted.test(name))) {
    const model = await readWorkbook(original);
    if (!model.ok || !model.payload.worksheet.some((sheet) => sheet)) continue;
    const { faults, edited } = findChangedResults(model.payload, {
      seed: crc32(name) + seed,
      count: 200,
    });
    writeFileSync(join(to, name), saveWorkbook(edited));
    for (const fault of faults) console.log(`changed  ${name}: ${fault}`);
    counts.saved++;
    counts.changed += faults.length;
  }
  console.log(`${counts.saved} files saved, ${counts.changed} results changed`);
  if (counts.changed) process.exitCode = 1;
}
