import { localSession } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import { type SheetContext, storedTextAt } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";

const { t } = createMessages({
  sheet: { ru: "Лист", en: "Sheet", tr: "Sayfa", kk: "Парақ" },
  column: { ru: "Столбец", en: "Column", tr: "Sütun", kk: "Баған" },
});

/** What operations learn of the page that runs them. */
export class PageSheetContext implements SheetContext {
  /** A local file is the user's own. */
  readonly isOwner: boolean = true;
  readonly newNames = { sheet: t("sheet"), column: t("column") };

  get author(): SheetContext["author"] {
    return { name: localSession.userName, userId: `${localSession.userId}` };
  }

  now(): Date {
    return new Date();
  }

  newId(): string {
    return `{${crypto.randomUUID().toUpperCase()}}`;
  }

  /** The page knows no number formats: it is the value as the file has it. */
  displayedText(model: SpreadsheetModel, cell: CellPath): string {
    return storedTextAt(model, cell);
  }
}

export const sheetContext = service(PageSheetContext);
