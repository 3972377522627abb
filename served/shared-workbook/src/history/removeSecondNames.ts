import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** Two users who have removed the same name may both bring it back. Returns what leaves one of them. */
export function removeSecondNames(before: SpreadsheetModel, { workbook }: SpreadsheetModel): EditInstruction[] {
  const { definedName } = workbook.definedNames;
  if (definedName === before.workbook.definedNames.definedName) return [];
  const known = new Set<string>();
  const second = definedName.flatMap(({ name, localSheetId }, at) => {
    const key = `${localSheetId}!${name?.toLowerCase()}`;
    if (known.has(key)) return at;
    known.add(key);
    return [];
  });
  return second.reverse().map((at) => ({
    t: SheetOp.DeleteElement,
    path: ["workbook", "definedNames", "definedName", at],
  }));
}
