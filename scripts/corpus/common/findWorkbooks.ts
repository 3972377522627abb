import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { generatedWorkbooks } from "@zorvy/sheet-operations/testing";
import { workbookFile } from "@zorvy/workbook/testing";

/** Yields the workbooks of a folder and the generated ones, filtered by name. */
export async function* findWorkbooks(
  folder: string,
  isWanted: (name: string) => boolean,
): AsyncGenerator<readonly [name: string, bytes: Uint8Array]> {
  for (const name of readdirSync(folder))
    if (/\.xlsx$/i.test(name) && isWanted(name)) yield [name, readFileSync(join(folder, name))];
  for (const [name, fixture] of Object.entries(generatedWorkbooks))
    if (isWanted(name)) yield [name, await workbookFile(fixture())];
}
