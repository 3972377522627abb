import { groupBy } from "@zorvy/utils";
import { type DefinedNameNode, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";

const indexNames = memoizeByObject((names: readonly DefinedNameNode[]) =>
  groupBy(names, ({ name = "" }) => name.toLowerCase()),
);

/** Returns all defined names with this name in any case: that of the workbook and those of sheets. */
export function findDefinedNames({ workbook }: SpreadsheetModel, name: string): readonly DefinedNameNode[] {
  return indexNames(workbook.definedNames.definedName).get(name.toLowerCase()) ?? [];
}

/** Returns the defined name that a formula on a sheet refers to: that of the sheet, or else that of the workbook. */
export function findDefinedName(model: SpreadsheetModel, name: string, sheet?: number): DefinedNameNode | undefined {
  const names = findDefinedNames(model, name);
  return (
    names.find(({ localSheetId }) => localSheetId === sheet) ??
    names.find(({ localSheetId }) => localSheetId === undefined)
  );
}
