/*
 * Puts files of different names, ages and kinds in one folder, and checks which of them survive a
 * cleanup that is started through a linked document.
 */
import { lutimesSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { removeAbandonedFiles } from "./removeAbandonedFiles.ts";

test("removes only old temporary files, in the folder of the linked document", async () => {
  const root = mkdtempSync(join(tmpdir(), "leftovers-"));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const folder = join(root, "real");
  mkdirSync(folder);
  const [old, young, link] = [1, 2, 3].map((time) => `.tmp-${time}-0123456789abcdef`) as [string, string, string];
  const others = ["a.docx", ".tmp-notes", `${old}.docx`];
  for (const name of [old, young, ...others]) writeFileSync(join(folder, name), "");
  // Its name and age fit, but it stays because it isn't a regular file.
  symlinkSync("a.docx", join(folder, link));
  symlinkSync("real/a.docx", join(root, "shortcut.docx"));
  for (const name of readdirSync(folder)) {
    // 50 and 70 minutes lie on either side of the limit of one hour.
    const time = Date.now() / 1000 - (name === young ? 50 : 70) * 60;
    // Dates the link itself, not the document it points to.
    lutimesSync(join(folder, name), time, time);
  }
  await removeAbandonedFiles(join(root, "shortcut.docx"));
  expect(readdirSync(folder).sort()).toEqual([young, link, ...others].sort());
});
