import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, fromA1Text, limitRangeToGrid, type RangePath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook, type WorkbookFixture } from "@zorvy/workbook/testing";
import { InstructionContext } from "../context/InstructionContext.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { runOperation, testHost } from "./runOperation.ts";

/** Returns the path of a range on the first sheet. */
export function at(text: string): RangePath {
  return [0, ...fromA1Text(text)!];
}

export function cellAt(text: string): CellPath {
  return at(text).slice(0, 3) as unknown as CellPath;
}

/**
 * Opens a workbook with one sheet. `rows` is the XML of its rows, and `before` and `after` are the elements around
 * them.
 */
export function openSheet(
  rows = "",
  around: { before?: string; after?: string } & WorkbookFixture = {},
): Promise<SpreadsheetModel> {
  const { before = "", after = "", ...fixture } = around;
  return openWorkbook({
    ...fixture,
    sheets: { Data: `${before}<sheetData>${rows}</sheetData>${after}`, ...fixture.sheets },
  });
}

/** Runs operations one after another and returns the resulting workbook. */
export function edit(
  model: SpreadsheetModel,
  ...operations: ((context: InstructionContext) => unknown)[]
): SpreadsheetModel {
  return operations.reduce((before, operation) => runOperation(before, operation)?.model ?? before, model);
}

/** Describes each cell of a range on the first sheet, row by row. */
export function mapCells(range: string, describe: (cell: CellPath) => unknown): string[] {
  const [top, left, bottom, right] = limitRangeToGrid(fromA1Text(range)!);
  const count = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, step) => first + step);
  return count(top, bottom).map((row) =>
    count(left, right)
      .map((col) => describe([0, row, col]) || ".")
      .join(" "),
  );
}

export function stylesOf(model: SpreadsheetModel, range: string): string[] {
  return mapCells(range, ([, row, col]) => styleAt(model.worksheet[0]!, row, col));
}

/** A filter for A1:C6 that hides rows 3 and 4 if the rows of the sheet are marked as hidden. */
export const FILTER_XML = `<autoFilter ref="A1:C6"><filterColumn colId="0"><filters><filter val="1"/></filters></filterColumn></autoFilter>`;

/** Returns the formulas of the cells in a range, and the displayed text of cells without a formula. */
export function contentsOf(model: SpreadsheetModel, range: string): string[] {
  return mapCells(range, (cell) => {
    const formula = formulaTextAt(model.worksheet[0]!.sheetData, cell[1], cell[2]);
    return formula === undefined ? testHost.displayedText(model, cell) : `=${formula}`;
  });
}

/** Returns the result of an operation and discards its changes. */
export function resultOf<Answer>(model: SpreadsheetModel, operate: (context: InstructionContext) => Answer): Answer {
  return operate(new InstructionContext(model, testHost));
}

/** Opens a workbook that has a table in A1:C3 with the columns Name, Q1 and Q2, and a formula in A5 that reads them. */
export function openTable(): Promise<SpreadsheetModel> {
  const names = ["Name", "Q1", "Q2"];
  const columns = names.map((name, at) => `<tableColumn id="${at + 1}" name="${name}"/>`).join("");
  const content = `<table id="1" name="Sales" displayName="Sales" ref="A1:C3"><tableColumns>${columns}</tableColumns></table>`;
  const headers = names.map((_, at) => `<c t="s"><v>${at}</v></c>`).join("");
  return openSheet(`<row>${headers}</row><row r="5"><c><f>SUM(Sales[Q1])-SUM(Sales[Q2])</f></c></row>`, {
    strings: names,
    after: `<tableParts><tablePart r:id="rId1"/></tableParts>`,
    parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
  });
}
