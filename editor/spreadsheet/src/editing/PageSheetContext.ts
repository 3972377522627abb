/*
 * Gives sheet operations what depends on the user, the language and the clock, so that they
 * needn't read it from the page themselves. `CommandManager` passes the shared instance to the
 * context of each change it runs. Formulas, row heights and displayed texts are worked out from
 * the model given as an argument, not from the open workbook.
 */
import { Calculation, currentSerialNumber } from "@zorvy/calculation";
import { localSession } from "@zorvy/editor-shared";
import { createRowFitter } from "@zorvy/grid";
import { createMessages, getLocale } from "@zorvy/i18n";
import type { CellPath, RangePath } from "@zorvy/ranges";
import { displayedTextAt, type FormulaResult, type RowMeasure, type SheetContext } from "@zorvy/sheet-operations";
import { logger, service } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { recentEntries } from "./RecentEntries.ts";

const { t } = createMessages({
  sheet: { ru: "Лист", en: "Sheet", tr: "Sayfa", kk: "Парақ" },
  column: { ru: "Столбец", en: "Column", tr: "Sütun", kk: "Баған" },
});

/** The information about the editor that sheet operations need. */
export class PageSheetContext implements SheetContext {
  /** The user owns every local file. */
  readonly isOwner: boolean = true;
  /**
   * Looked up once, when the instance is created, whereas `locale` is read anew on each access.
   */
  readonly newNames = { sheet: t("sheet"), column: t("column") };

  get locale(): string {
    return getLocale();
  }

  get author(): SheetContext["author"] {
    return { name: localSession.userName, userId: `${localSession.userId}` };
  }

  get newEntries(): readonly RangePath[] {
    return recentEntries.latest;
  }

  now(): Date {
    return new Date();
  }

  newId(): string {
    return `{${crypto.randomUUID().toUpperCase()}}`;
  }

  /**
   * Errors are logged and turned into `undefined` here, because one thrown inside an edit would
   * make `CommandManager.change` discard the whole change.
   */
  evaluate(model: SpreadsheetModel, formula: string, cell: CellPath): FormulaResult | undefined {
    try {
      return new Calculation(model, { locale: getLocale(), now: currentSerialNumber }).evaluateCompletelyAt(
        formula,
        cell,
      );
    } catch (thrown) {
      logger.error("A formula can't be worked out", "formulas", { error: toError(thrown), additional: { formula } });
      return undefined;
    }
  }

  measureRows(model: SpreadsheetModel, sheet: number): RowMeasure {
    return createRowFitter(model, sheet);
  }

  displayedText(model: SpreadsheetModel, cell: CellPath): string {
    return displayedTextAt(model, cell, getLocale());
  }
}

export const sheetContext = service(PageSheetContext);
