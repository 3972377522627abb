/*
 * Writes a mimeapps.list into a temporary folder, runs setDefaultPrograms on it and compares the
 * whole text, so the order of sections and blank lines count as well as the programs.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { setDefaultPrograms } from "./setDefaultPrograms.ts";

/**
 * This a/doc line belongs to another section, so it must neither change nor count as a chosen
 * default.
 */
const OTHERS = "[Added Associations]\na/doc=other.desktop;\n";

test.each([
  ["no default program is set", OTHERS, `[Default Applications]\na/doc=a;b\na/table=a;b\n\n${OTHERS}`],
  [
    "another program is chosen for one type",
    `${OTHERS}\n[Default Applications]\na/doc=other.desktop\n\n[Removed Associations]\na/table=other.desktop;\n`,
    `${OTHERS}\n[Default Applications]\na/table=a;b\na/doc=other.desktop\n\n[Removed Associations]\na/table=other.desktop;\n`,
  ],
  [
    "one of the programs was chosen manually",
    "[Default Applications]\na/table=b\na/doc=other.desktop\n",
    "[Default Applications]\na/table=a;b\na/doc=other.desktop\n",
  ],
])("if %s, the programs become the default for the remaining types", async (_, list, expected) => {
  const folder = temporaryFolder();
  const path = join(folder, "mimeapps.list");
  writeFileSync(path, list);
  // The second call finds both types already set and must leave the list as it is, without adding
  // them again.
  for (const _ of ["first", "second"]) {
    await setDefaultPrograms(["a", "b"], ["a/doc", "a/table"], folder);
    expect(readFileSync(path, "utf8")).toBe(expected);
  }
});
