import { EditedWorkbook } from "@zorvy/calculation/testing";
import { fromA1Text } from "@zorvy/ranges";
import { CellKind } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { answerOverServer } from "../answerOverServer.ts";
import type { CalculatedWorkbook } from "../CalculatedWorkbook.ts";
import type { StandIn } from "./startStandIn.ts";

/** Opens a workbook of one sheet whose formulas a server answers, as a page does. */
export async function openAnswered(server: StandIn, rows = "") {
  const opened = await openWorkbook({ sheets: { Data: `<sheetData>${rows}</sheetData>` } });
  let book: EditedWorkbook | undefined;
  let isCalculating = false;
  const calculate = (work: () => void) => {
    isCalculating = true;
    work();
    isCalculating = false;
    // Must come after the flag is cleared: a demand made from here would otherwise be ignored as
    // part of the running calculation.
    answers.afterCalculation();
  };
  const workbook: CalculatedWorkbook = {
    get model() {
      return book?.model ?? opened;
    },
    hasResult([sheet, row, column]) {
      const { sheetData } = this.model.worksheet[sheet]!;
      return sheetData.kindAt(row, column) > CellKind.Blank && !sheetData.cell(row, column)!.errorType;
    },
    // Dropped during a calculation, so that one can't start inside another.
    demand: (cells) => (isCalculating ? undefined : calculate(() => book!.demand(cells))),
    complete: (edit) => calculate(() => book!.edit(edit)),
  };
  const answers = answerOverServer(workbook, server.requester, 5);
  calculate(() => (book = new EditedWorkbook(opened, { external: answers })));
  return {
    ...answers,
    set: (cells: Parameters<EditedWorkbook["set"]>[0]) => calculate(() => book!.set(cells)),
    values: (...cells: string[]) => book!.values(...cells),
    cell(text: string) {
      const [row, column] = fromA1Text(text)!;
      return book!.model.worksheet[0]!.sheetData.cell(row, column);
    },
  };
}
