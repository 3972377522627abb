import { extractFormulaPaths, type FormulaReference } from "@zorvy/formulas";
import type { RangePath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { findDefinedName } from "../names/findDefinedName.ts";
import { sheetIndexByName } from "../sheets/sheetNames.ts";

/** The cells that a reference of a sheet's formula means, by itself or through a defined name. */
export function cellsOfReference(
  model: SpreadsheetModel,
  ownSheet: number,
  reference: FormulaReference | undefined,
): RangePath | undefined {
  const target =
    reference?.kind === "name"
      ? extractFormulaPaths(findDefinedName(model, reference.name, ownSheet)?.v_ ?? "")[0]
      : reference;
  if (target?.kind !== "range" || target.workbook !== undefined) return undefined;
  const sheet = target.reference === undefined ? ownSheet : (sheetIndexByName(model, target.reference) ?? -1);
  return model.worksheet[sheet] && [sheet, ...target.path];
}

/** Whether a defined name means a single cell, or something else than cells. */
export function isNameOfOneCell(model: SpreadsheetModel, ownSheet: number, name: string): boolean {
  const cells = cellsOfReference(model, ownSheet, { kind: "name", name });
  return !cells || (cells[1] === cells[3] && cells[2] === cells[4] && cells[1] >= 0 && cells[2] >= 0);
}
