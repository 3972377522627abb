import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { readWorkbook, saveWorkbook } from "@zorvy/workbook/testing";
import { changesBetween } from "./common/changesBetween.ts";
import { findWorkbooks } from "./common/findWorkbooks.ts";

/**
 * Opens and saves every workbook of a folder, and some generated ones, like the application: workbooks FROM TO [edited]
 * [WORD...]. Reports files that can't be read, and parts that have changed byte for byte. With "edited", all parts in
 * the model are written again, and those whose meaning has changed are reported. Words select files by their names.
 */
export default async function rewriteWorkbooks([from, to, ...words]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- workbooks FROM TO [edited] [WORD...]");
  const options = { rewritesAll: words[0] === "edited" };
  const wanted = options.rewritesAll ? words.slice(1) : words;
  const isWanted = (name: string) => !wanted.length || wanted.some((word) => name.includes(word));
  mkdirSync(to, { recursive: true });
  let refused = 0;
  let changed = 0;
  let count = 0;
  for await (const [name, original] of findWorkbooks(from, isWanted)) {
    count++;
    const model = await readWorkbook(original);
    if (!model.ok) {
      refused++;
      console.log(`refused  ${name}: ${Object.values(model.error).join(", ")}`);
      continue;
    }
    const saved = saveWorkbook(model.payload, options);
    writeFileSync(join(to, name), saved);
    const changes = changesBetween(original, saved, { keepsBytes: !options.rewritesAll });
    if (Buffer.compare(saved, saveWorkbook(model.payload, options))) changes.push("a second save differs");
    changed += changes.length;
    for (const change of changes) console.log(`changed  ${name} ${change}`);
  }
  console.log(`${count - refused} files saved, ${changed} parts changed; ${refused} files refused`);
  if (changed) process.exitCode = 1;
}
