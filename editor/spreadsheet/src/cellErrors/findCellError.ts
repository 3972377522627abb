import { isOpenable } from "@zorvy/editor-shared/links";
import type { CellPath, Range } from "@zorvy/ranges";
import { isValidValue, storedTextAt, validationAt } from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { linkAt } from "../links/cellLinks.ts";
import { t } from "./messages.ts";

type MessageKey = Parameters<typeof t>[0];

/** What the calculation says of an error beside its value. */
const REASONS: Readonly<Record<string, MessageKey>> = {
  "spill-merged": "error_spill_merged",
  "spill-overflow": "error_spill_overflow",
  "spill-non-empty": "error_spill_non_empty",
  "has-cycle-ref": "error_has_cycle_ref",
};

const VALUES: Readonly<Record<string, MessageKey>> = {
  "#SPILL!": "error_spill_non_empty",
  "#NULL!": "null",
  "#DIV/0!": "div",
  "#VALUE!": "value",
  "#REF!": "ref",
  "#NAME?": "name",
  "#NUM!": "num",
  "#N/A": "na",
  "#CALC!": "calc",
};

/** What is wrong with a cell: a text that says so, or the reason why a formula has no answer from outside the workbook. */
export type CellError = { readonly text: string } | { readonly outsideError: string };

/** Explains what is wrong with a cell, or with the first one of a merged range. */
export function findCellError(model: SpreadsheetModel, sheet: number, range: Range): CellError | undefined {
  const { sheetData } = model.worksheet[sheet]!;
  const [row, col] = range;
  const kind = sheetData.kindAt(row, col);
  if (kind === CellKind.None) return undefined;
  if (!isInList(model, sheet, row, col)) return { text: t("error_data_validation") };
  const { errorType = "", zorvyVm } = sheetData.cell(row, col)!;
  // The value behind a picture is an error, for programs that can't show one.
  const value = kind === CellKind.Error && !zorvyVm ? sheetData.textAt(row, col)!.toUpperCase() : undefined;
  const reason = value && (REASONS[errorType] ?? (value === "#ERROR!" ? "error_formula" : undefined));
  if (reason) return { text: t(reason) };
  if (value && errorType) return { outsideError: errorType };
  const address = linkAt(model, sheet, range)?.address;
  if (address && !isOpenable(address)) return { text: t("hyperlink_error_unknown_protocol") };
  return value ? { text: t(VALUES[value] ?? "other") } : undefined;
}

/** Whether the list of a cell's validation, if it has one, has the cell's value. */
function isInList(model: SpreadsheetModel, ...path: CellPath): boolean {
  if (validationAt(model, path)?.node.type !== "list") return true;
  const [sheet, row, col] = path;
  const { sheetData } = model.worksheet[sheet]!;
  const isNumber = sheetData.kindAt(row, col) === CellKind.Number;
  const value = isNumber ? sheetData.numberAt(row, col) : storedTextAt(model, path);
  return isValidValue({ model, host: sheetContext }, path, value);
}
