import { growColumnsToNumbers } from "@zorvy/grid";
import type { DoAgain, FilterAgain, MendWorkbook } from "@zorvy/shared-workbook";
import { doAgain, filterAgain, mendWorkbook } from "@zorvy/shared-workbook";
import { InstructionContext } from "@zorvy/sheet-operations";
import { sheetContext } from "@zorvy/spreadsheet-editor/shared";

/** Does it as this page's user would. */
export const doAgainHere: DoAgain = (model, steps) => doAgain(model, sheetContext, steps);

export const filterAgainHere: FilterAgain = (...workbooks) => filterAgain(sheetContext, ...workbooks);

/** What others have written may need more room in the user's format, and the other way round. */
export const mendWorkbookHere: MendWorkbook = (before, after, steps, reasons) => {
  const context = new InstructionContext(after, sheetContext);
  context.add(...mendWorkbook(sheetContext, before, after, steps, reasons));
  growColumnsToNumbers(context, { before, steps });
  return context.steps;
};
