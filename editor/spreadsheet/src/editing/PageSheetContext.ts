import { Calculation, presentDay } from "@zorvy/calculation";
import { localSession } from "@zorvy/editor-shared";
import { growColumnsToNumbers, rowFitter } from "@zorvy/grid";
import { createMessages, getLocale } from "@zorvy/i18n";
import type { DoAgain, FilterAgain, MendWorkbook } from "@zorvy/instructions";
import type { CellPath, RangePath } from "@zorvy/ranges";
import {
  displayedTextAt,
  doAgain,
  type FormulaAnswer,
  filterAgain,
  InstructionContext,
  mendWorkbook,
  type RowMeasure,
  type SheetContext,
} from "@zorvy/sheet-operations";
import { logger, service } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { newEntries } from "./NewEntries.ts";

const { t } = createMessages({
  sheet: { ru: "Лист", en: "Sheet", tr: "Sayfa", kk: "Парақ" },
  column: { ru: "Столбец", en: "Column", tr: "Sütun", kk: "Баған" },
});

/** What operations learn of the page that runs them. */
export class PageSheetContext implements SheetContext {
  /** A local file is the user's own. */
  readonly isOwner: boolean = true;
  readonly newNames = { sheet: t("sheet"), column: t("column") };

  get locale(): string {
    return getLocale();
  }

  get author(): SheetContext["author"] {
    return { name: localSession.userName, userId: `${localSession.userId}` };
  }

  get newEntries(): readonly RangePath[] {
    return newEntries.latest;
  }

  now(): Date {
    return new Date();
  }

  newId(): string {
    return `{${crypto.randomUUID().toUpperCase()}}`;
  }

  evaluate(model: SpreadsheetModel, formula: string, cell: CellPath): FormulaAnswer | undefined {
    try {
      return new Calculation(model, { locale: getLocale(), now: presentDay }).findAt(formula, cell);
    } catch (thrown) {
      logger.error("A formula can't be worked out", "formulas", { error: toError(thrown), additional: { formula } });
      return undefined;
    }
  }

  measureRows(model: SpreadsheetModel, sheet: number): RowMeasure {
    return rowFitter(model, sheet);
  }

  displayedText(model: SpreadsheetModel, cell: CellPath): string {
    return displayedTextAt(model, cell, getLocale());
  }
}

export const sheetContext = service(PageSheetContext);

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
