import { groupBy } from "@zorvy/utils";
import { type DefinedNameNode, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";

const indexNames = memoizeByObject((names: readonly DefinedNameNode[]) =>
  groupBy(names, ({ name = "" }) => name.toLowerCase()),
);

/** The defined names that are spelt so, in letters of any case: the workbook's and those of sheets. */
export function definedNamesCalled({ workbook }: SpreadsheetModel, name: string): readonly DefinedNameNode[] {
  return indexNames(workbook.definedNames.definedName).get(name.toLowerCase()) ?? [];
}

/** What a name means in a formula of a sheet: the sheet's own, or else the workbook's. */
export function findDefinedName(model: SpreadsheetModel, name: string, sheet?: number): DefinedNameNode | undefined {
  const names = definedNamesCalled(model, name);
  return (
    names.find(({ localSheetId }) => localSheetId === sheet) ??
    names.find(({ localSheetId }) => localSheetId === undefined)
  );
}
