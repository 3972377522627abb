/*
 * Turns short literals of cells by address into workbook models and reads the sheets back in a
 * similar form, so that tests can state and compare whole sheets in a few words. Cells go into a
 * store first, and the stores become the data of the worksheets. The check at the end applies a
 * bundle, its rollback and the rollback of that, and compares the models after a round trip
 * through JSON.
 */
import { cellText, fromA1Text, type RangePath, WHOLE_SHEET } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import {
  type CellNode,
  CellStore,
  createFromObject,
  type NodeRecord,
  type PartNode,
  type SpreadsheetModel,
  type WorksheetNode,
} from "@zorvy/workbook";
import { expect } from "vitest";
import { applyBundle } from "../execution/applyBundle.ts";
import { formulaTextAt } from "../formulas/sharedFormulas.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";

/** Cells by address: a number, a formula with its "=", or a complete cell. */
export type CellTexts = Readonly<Record<string, number | string | CellNode>>;

export function cellStoreOf(cells: CellTexts): CellStore {
  const store = new CellStore();
  for (const [address, cell] of Object.entries(cells)) {
    const [row, col] = fromA1Text(address)!;
    // A complete cell is stored as given. The number 5 becomes a value with the text "5", and
    // "=A1+1" becomes a formula "A1+1". The first character of a string is cut off whatever it is,
    // so plain text has to be given as a complete cell.
    if (typeof cell === "object") store.setCell(row, col, cell);
    else store.setCell(row, col, typeof cell === "number" ? { v: { v_: `${cell}` } } : { f: { v_: cell.slice(1) } });
  }
  return store;
}

/** Returns cells of one column that share a formula. */
export function sharedFormulaCells(ref: string, formula: string, si = 0): CellTexts {
  const [top, col, bottom] = fromA1Text(ref)!;
  // Only the top cell carries the range and the text of the formula, which replaces the empty one
  // by being spread last. The cells below have just the same `si`. For "B2:B4" that makes three
  // cells, of which B2 holds the formula.
  const cellIn = (row: number) => ({ f: { t: "shared", si, v_: "", ...(row === top && { ref, v_: formula }) } });
  return Object.fromEntries(
    Array.from({ length: bottom - top + 1 }, (_, at) => [cellText(top + at, col), cellIn(top + at)]),
  );
}

export function workbookOf(
  sheets: Readonly<Record<string, NodeRecord<WorksheetNode> & { readonly cells?: CellTexts }>>,
  workbook: NodeRecord<PartNode<"s:CT_Workbook">> = {},
): SpreadsheetModel {
  // Ids of sheets count from 1, while the sheet index in paths counts from 0. A `sheets` field in
  // `workbook` would replace this list, as it is spread later.
  const sheet = Object.keys(sheets).map((name, at) => ({ name, sheetId: at + 1 }));
  return {
    info: { type: "spreadsheet" },
    workbook: createFromObject("s:CT_Workbook", { sheets: { sheet }, ...workbook }),
    worksheet: Object.values(sheets).map(({ cells = {}, ...record }) =>
      createFromObject("s:CT_Worksheet", { sheetData: cellStoreOf(cells), ...record }),
    ),
    styleSheet: createFromObject("s:CT_Stylesheet", { fonts: { font: [{}] }, cellXfs: { xf: [{ fontId: 0 }] } }),
    sst: createFromObject("s:CT_Sst"),
    metadata: createFromObject("s:CT_Metadata"),
    theme: createFromObject("a:CT_OfficeStyleSheet"),
    persons: createFromObject("sc:CT_PersonList"),
    zorvyRichData: { richData: {} },
    unsupported_: { hasUnsupported: false },
  };
}

export function rangePathOf(text: string, sheet = 0): RangePath {
  return [sheet, ...fromA1Text(text)!];
}

/** Returns the cells of a sheet in the short form, with the text of shared strings. */
export function cellTextsOf(model: SpreadsheetModel, sheet = 0): CellTexts {
  const cells = model.worksheet[sheet]!.sheetData;
  const texts: Record<string, number | string> = {};
  // A formula hides the value of its cell. For a cell of type "s" the stored number is an index
  // into the shared strings, so their text is looked up.
  cells.walk(WHOLE_SHEET, (row, col) => {
    const [formula, number] = [formulaTextAt(cells, row, col), cells.numberAt(row, col)];
    const value = cells.cell(row, col)!.t === "s" ? `${model.sst.si.at(number)}` : number;
    texts[cellText(row, col)] = formula === undefined ? value : `=${formula}`;
  });
  return texts;
}

export function roundTripJson<Value>(value: Value): Value {
  return JSON.parse(JSON.stringify(value));
}

/** Applies a bundle. Checks that it can be sent, undone and redone, and that the given workbook doesn't change. */
export function applyAndCheck(model: SpreadsheetModel, ...bundle: EditInstruction[]): SpreadsheetModel {
  // Taken before anything is applied, since it serves twice: for what undoing has to restore, and
  // for the check that the given model was left alone.
  const before = roundTripJson(model);
  const applied = unwrap(applyBundle(model, { bundle }), (error) => error);
  const after = roundTripJson(applied.model);
  expect(roundTripJson(unwrap(applyBundle(model, roundTripJson({ bundle }))).model)).toEqual(after);
  // The rollback has to work both as it was returned and as another user would receive it.
  // Applying the rollback of the undoing is the redo, which must lead to the same model as the
  // first time.
  for (const rollback of [applied.rollback, roundTripJson(applied.rollback)]) {
    const undone = unwrap(applyBundle(applied.model, rollback), (error) => error);
    expect(roundTripJson(undone.model)).toEqual(before);
    expect(roundTripJson(unwrap(applyBundle(undone.model, undone.rollback)).model)).toEqual(after);
  }
  expect(roundTripJson(model)).toEqual(before);
  return applied.model;
}
