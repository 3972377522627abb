import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, join, resolve } from "node:path";
import { tokenizeFormula } from "@zorvy/formulas";
import { type EditInstruction, formulaTextAt, SheetOp } from "@zorvy/instructions";
import { cellText, ShiftAxis, spanLength, spanOf } from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import { CellKind, type Cells, type SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { runInOffice } from "./runInOffice.ts";

/** The file of a workbook, and the file that was saved after some instructions. */
export interface Shifted {
  readonly original: string;
  readonly saved: string;
  readonly instructions: readonly EditInstruction[];
}

type Difference = readonly [kind: string, example: string];

/**
 * Applies the insertions, deletions and renamings of the saved files to the original ones in LibreOffice. LibreOffice
 * then recalculates and saves both, and they are compared. Returns whether at least 99 % of the formula cells are
 * equal. Requires soffice and python3-uno.
 *
 * Known differences: LibreOffice removes a merged range with its first row or column, restores a lost reference if
 * cells are inserted at its position, and doesn't extend a total there to rows that are inserted before it.
 */
export async function compareShifts(workbooks: readonly Shifted[]): Promise<boolean> {
  const folder = mkdtempSync(join(tmpdir(), "zorvy-shifts-"));
  const targetsOf = ({ saved }: Shifted) =>
    ["ours", "theirs"].map((whose) => join(folder, `${whose}-${basename(saved)}`));
  const jobs = workbooks.flatMap((workbook) => {
    const [ours, theirs] = targetsOf(workbook);
    const changed = join(folder, basename(workbook.saved));
    return [
      { source: resolve(workbook.saved), target: ours, steps: [] },
      { source: resolve(workbook.original), target: changed, steps: workbook.instructions.flatMap(stepsOf) },
      // Opened again, because LibreOffice calculates other errors for a reference that it has just lost than for
      // "#REF!" in a file.
      { source: changed, target: theirs, steps: [] },
    ];
  });
  runInOffice(jobs, folder);

  const totals = { workbooks: 0, formulas: 0, differing: 0 };
  for (const workbook of workbooks) {
    const targets = targetsOf(workbook);
    if (!targets.every((target) => existsSync(target))) continue;
    const [ours, theirs] = await Promise.all(targets.map((target) => openWorkbook(readFileSync(target))));
    const { count, differences } = compareFormulas(ours!, theirs!);
    totals.workbooks++;
    totals.formulas += count;
    totals.differing += differences.length;
    for (const [kind, found] of groupBy([...differences, ...compareLists(ours!, theirs!)], ([kind]) => kind)) {
      console.log(`differs  ${basename(workbook.saved)}: ${found.length} ${kind}, as ${found[0]![1].slice(0, 300)}`);
    }
  }
  rmSync(folder, { recursive: true });
  const share = 1 - totals.differing / totals.formulas;
  console.log(
    `${(share * 100).toFixed(2)} % of ${totals.formulas} formula cells in ${totals.workbooks} workbooks agree`,
  );
  return share >= 0.99;
}

function stepsOf(instruction: EditInstruction): object[] {
  if (instruction.t === SheetOp.InsertCells || instruction.t === SheetOp.DeleteCells) {
    const { t, path, md } = instruction;
    const span = spanOf(path, md);
    return [
      {
        sheet: path[0],
        isOfRows: md === ShiftAxis.Y,
        isInsertion: t === SheetOp.InsertCells,
        first: span[0],
        count: spanLength(span),
      },
    ];
  }
  const isRenaming =
    instruction.t === SheetOp.UpdateElement && instruction.path.length === 4 && instruction.path[1] === "sheets";
  return isRenaming ? [{ sheet: instruction.path[3], name: instruction.v }] : [];
}

/** Functions whose values differ between calculations or contain the file name. */
const VOLATILE = /\b(RAND|RANDBETWEEN|NOW|CELL)\(/;

function compareFormulas(ours: SpreadsheetModel, theirs: SpreadsheetModel) {
  const differences: Difference[] = [];
  let count = 0;
  for (const [sheet, { name }] of theirs.workbook.sheets.sheet.entries()) {
    const [our, their] = [ours.worksheet[sheet]!.sheetData, theirs.worksheet[sheet]!.sheetData];
    const compare = (row: number, col: number) => {
      const formulas = [our, their].map((cells) => withPlainErrors(formulaTextAt(cells, row, col)));
      const values = [our, their].map((cells) => valueAt(cells, row, col));
      const place = `${name}!${cellText(row, col)}`;
      count++;
      if (formulas[0] !== formulas[1]) differences.push(["formulas", `${place} ${formulas.join(" for ")}`]);
      else if (values[0] !== values[1] && !VOLATILE.test(formulas[0]!)) {
        differences.push(["values", `${place} ${values.join(" for ")} of ${formulas[0]}`]);
      }
    };
    their.walkFormulas(compare);
    our.walkFormulas((row, col) => their.formulaAt(row, col) || compare(row, col));
  }
  return { count, differences };
}

function compareLists(ours: SpreadsheetModel, theirs: SpreadsheetModel): Difference[] {
  const lists: Record<string, (model: SpreadsheetModel) => string[]> = {
    names: ({ workbook }) =>
      workbook.definedNames.definedName.map(
        ({ name, localSheetId = "", v_ }) => `${name}${localSheetId}=${withPlainErrors(v_)}`,
      ),
    merges: ({ worksheet }) =>
      worksheet.flatMap((sheet, index) => sheet!.mergeCells.mergeCell.map(({ ref }) => `${index}!${ref}`)),
  };
  return Object.entries(lists).flatMap(([kind, listOf]) => {
    const [our, their] = [new Set(listOf(ours)), new Set(listOf(theirs))];
    return [
      ...[...our].filter((item) => !their.has(item)).map((item): Difference => [`${kind} only here`, item]),
      ...[...their].filter((item) => !our.has(item)).map((item): Difference => [`${kind} only there`, item]),
    ];
  });
}

/** Normalises lost references: LibreOffice keeps their sheet names, and writes a lost range as two cells. */
function withPlainErrors(formula = ""): string {
  const texts = tokenizeFormula(formula, { immutable: true }).map(({ type, value }) =>
    type === "error" && value.includes("#REF!") ? "#REF!" : value,
  );
  return texts.join("").replaceAll("#REF!:#REF!", "#REF!");
}

function valueAt(cells: Cells, row: number, col: number): string {
  return cells.kindAt(row, col) === CellKind.Number
    ? cells.numberAt(row, col).toPrecision(12)
    : (cells.cell(row, col)?.v?.v_ ?? "");
}
