import { type CellPath, type RangePath, rangeOf } from "@zorvy/ranges";
import { CellKind, type Cells, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import type { SheetContext } from "../context/SheetContext.ts";
import { cellsOfReference, singleReferenceOf } from "../references/cellsOfReference.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { type Validation, validationAt, validationFormulaAt } from "./validationIndexOf.ts";

/** The values that a list validation allows: those written in the validation itself, or the values of cells. */
export type ListSource = { readonly items: readonly string[] } | { readonly cells: RangePath };

/** One item of a cell's drop-down list. */
export interface ListChoice {
  readonly text: string;
  /** The cell that the item comes from. */
  readonly source?: CellPath;
}

/** Returns the source of a cell's drop-down list, or `undefined` if the cell has none. */
export function listSourceAt(
  model: SpreadsheetModel,
  path: CellPath,
  host: Pick<SheetContext, "evaluate">,
): ListSource | undefined {
  const validation = validationAt(model, path);
  return validation && listSourceOf(model, validation, path, host);
}

/** Returns `undefined` if the source of the list can't be found. Such a validation accepts every value. */
export function listSourceOf(
  model: SpreadsheetModel,
  validation: Validation,
  cell: CellPath,
  host: Pick<SheetContext, "evaluate">,
): ListSource | undefined {
  const formula = validation.node.type === "list" && validation.node.formula1?.v_;
  if (!formula) return undefined;
  const source = validationFormulaAt(validation, formula, cell);
  const written = /^"(.*)"$/s.exec(source)?.[1];
  if (written !== undefined) return { items: written.replaceAll('""', '"').split(",") };
  const cells = cellsOfReference(model, cell[0], singleReferenceOf(source));
  const found = cells ? { cells } : host.evaluate?.(model, source, cell);
  if (!found || "cells" in found) return found;
  const items = found.values.flatMap((value) => (value === null ? [] : `${value}`));
  return items.length ? { items } : undefined;
}

/** The items of a list without empty and duplicate ones. */
export function listChoices(model: SpreadsheetModel, source: ListSource): readonly ListChoice[] {
  if ("items" in source) return withoutDuplicates(source.items.map((text) => ({ text })));
  const known = choicesIn(model.worksheet[source.cells[0]]!.sheetData)(model.sst);
  const key = source.cells.join();
  let choices = known.get(key);
  if (!choices) known.set(key, (choices = readChoices(model, source.cells)));
  return choices;
}

/** The list items that were read from cells, by their range. Cells with the same list share them. */
const choicesIn = memoizeByObject((_: Cells) =>
  memoizeByObject((_: SpreadsheetModel["sst"]) => new Map<string, readonly ListChoice[]>()),
);

function readChoices(model: SpreadsheetModel, cells: RangePath): readonly ListChoice[] {
  const [sheet] = cells;
  const { sheetData } = model.worksheet[sheet]!;
  const choices: ListChoice[] = [];
  sheetData.walk(rangeOf(cells), (row, col) => {
    const source = [sheet, row, col] as const;
    if (sheetData.kindAt(row, col) !== CellKind.Blank) choices.push({ text: storedTextAt(model, source), source });
  });
  return withoutDuplicates(choices);
}

function withoutDuplicates(choices: readonly ListChoice[]): readonly ListChoice[] {
  const known = new Map<string, ListChoice>();
  for (const choice of choices) {
    const text = choice.text.trim();
    if (text && !known.has(text)) known.set(text, { ...choice, text });
  }
  return [...known.values()];
}
