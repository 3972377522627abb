import { shiftFormulaRelative } from "@zorvy/formulas";
import { type CellPath, type RangePath, rangeOf } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { cellsOfReference, loneReferenceOf } from "../references/cellsOfReference.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { type Validation, validationIndexOf } from "./validationIndexOf.ts";

/** What a validation allows by a list: texts that are written in it, or the values of cells. */
export type ListSource = { readonly items: readonly string[] } | { readonly cells: RangePath };

/** One row of a cell's drop-down list. */
export interface ListChoice {
  readonly text: string;
  /** The cell that it stands in. */
  readonly source?: CellPath;
}

/** Where the drop-down list of a cell comes from. Nothing for a cell without one, or whose list a formula finds. */
export function listSourceAt(model: SpreadsheetModel, path: CellPath): ListSource | undefined {
  const [sheet, row, col] = path;
  const [validation] = validationIndexOf(model.worksheet[sheet]!).search([row, col, row, col]);
  // The name of the attribute says the opposite of what it does.
  return validation && !validation.node.showDropDown ? listSourceOf(model, validation, path) : undefined;
}

export function listSourceOf(
  model: SpreadsheetModel,
  { node, ranges }: Validation,
  [sheet, row, col]: CellPath,
): ListSource | undefined {
  const formula = node.type === "list" && node.formula1?.v_;
  if (!formula) return undefined;
  const [top = 0, left = 0] = ranges[0] ?? [];
  const source = shiftFormulaRelative(formula, [Math.max(top, 0), Math.max(left, 0)], [row, col]);
  const written = /^"(.*)"$/s.exec(source)?.[1];
  if (written !== undefined) return { items: written.replaceAll('""', '"').split(",") };
  const cells = cellsOfReference(model, sheet, loneReferenceOf(source));
  return cells && { cells };
}

/** The rows of a list, without those that are blank or the same as one before. */
export function listChoices(model: SpreadsheetModel, source: ListSource): ListChoice[] {
  const choices = new Map<string, ListChoice>();
  const add = (text: string, cell?: CellPath) => {
    const key = text.trim();
    if (key && !choices.has(key)) choices.set(key, cell ? { text: key, source: cell } : { text: key });
  };
  if ("items" in source) for (const item of source.items) add(item);
  else {
    const [sheet] = source.cells;
    const { sheetData } = model.worksheet[sheet]!;
    sheetData.walk(rangeOf(source.cells), (row, col) => {
      if (sheetData.kindAt(row, col) !== CellKind.Blank) add(storedTextAt(model, [sheet, row, col]), [sheet, row, col]);
    });
  }
  return [...choices.values()];
}
