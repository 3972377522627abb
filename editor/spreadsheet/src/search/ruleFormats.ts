/*
 * Builds a lookup from a cell to the number format that its conditional formats give it. The
 * finder of a sheet is created when its first cell is asked for, and kept for this one model, so a
 * changed model needs a new lookup.
 */
import type { CellPath } from "@zorvy/ranges";
import { ruleFormatOf, rulesOf, type SearchQuery } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { conditionFinderFor } from "../conditionalFormats/ConditionalStylesStore.ts";

/**
 * Returns a function for the number formats that conditional formats apply to cells. Sheets without such rules are
 * skipped.
 */
export function ruleFormatsOf(model: SpreadsheetModel): NonNullable<SearchQuery["ruleFormatAt"]> {
  const conditions = new Map<number, ReturnType<typeof conditionFinderFor>>();
  const changesFormats = (sheet: number) =>
    rulesOf(model.worksheet[sheet]!).some((rule) => ruleFormatOf(model, rule)?.numFmt);
  return ([sheet, row, col]: CellPath) => {
    try {
      // `has` is tested because `undefined` is a stored result too: it marks a sheet without such
      // rules.
      if (!conditions.has(sheet))
        conditions.set(sheet, changesFormats(sheet) ? conditionFinderFor(model, sheet) : undefined);
      const { numFmtId = -1, formatCode = "" } =
        conditions
          .get(sheet)?.(row, col)
          ?.changes.find(({ numFmt }) => numFmt)?.numFmt ?? {};
      return formatCode ? { numFmtId, formatCode } : undefined;
    } catch (thrown) {
      // After a failure, the sheet counts as having no rules, so its other cells neither throw nor
      // log again.
      conditions.set(sheet, undefined);
      const additional = { sheetIndex: sheet };
      logger.error("CF calculation for search failed", "service", { error: toError(thrown), additional });
      return undefined;
    }
  };
}
