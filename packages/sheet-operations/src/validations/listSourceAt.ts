import { type CellPath, type RangePath, rangeOf } from "@zorvy/ranges";
import { CellKind, type Cells, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import type { SheetContext } from "../context/SheetContext.ts";
import { cellsOfReference, loneReferenceOf } from "../references/cellsOfReference.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { type Validation, validationAt, validationFormulaAt } from "./validationIndexOf.ts";

/** What a validation allows by a list: texts that are written in it, or the values of cells. */
export type ListSource = { readonly items: readonly string[] } | { readonly cells: RangePath };

/** One row of a cell's drop-down list. */
export interface ListChoice {
  readonly text: string;
  /** The cell that it stands in. */
  readonly source?: CellPath;
}

/** Where the drop-down list of a cell comes from. Nothing for a cell without one. */
export function listSourceAt(
  model: SpreadsheetModel,
  path: CellPath,
  host: Pick<SheetContext, "evaluate">,
): ListSource | undefined {
  const validation = validationAt(model, path);
  return validation && listSourceOf(model, validation, path, host);
}

/** Nothing for a list that can't be found, which restricts nothing. */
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
  const cells = cellsOfReference(model, cell[0], loneReferenceOf(source));
  const found = cells ? { cells } : host.evaluate?.(model, source, cell);
  if (!found || "cells" in found) return found;
  const items = found.values.flatMap((value) => (value === null ? [] : `${value}`));
  return items.length ? { items } : undefined;
}

/** The rows of a list, without those that are blank or the same as one before. */
export function listChoices(model: SpreadsheetModel, source: ListSource): readonly ListChoice[] {
  if ("items" in source) return withoutDoubles(source.items.map((text) => ({ text })));
  const known = choicesIn(model.worksheet[source.cells[0]]!.sheetData)(model.sst);
  const key = source.cells.join();
  let choices = known.get(key);
  if (!choices) known.set(key, (choices = readChoices(model, source.cells)));
  return choices;
}

/** The choices that have been read from cells, by their range. Lists of many cells share them. */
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
  return withoutDoubles(choices);
}

function withoutDoubles(choices: readonly ListChoice[]): readonly ListChoice[] {
  const known = new Map<string, ListChoice>();
  for (const choice of choices) {
    const text = choice.text.trim();
    if (text && !known.has(text)) known.set(text, { ...choice, text });
  }
  return [...known.values()];
}
