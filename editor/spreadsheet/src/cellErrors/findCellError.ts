import { isOpenable } from "@zorvy/editor-shared/links";
import type { Range } from "@zorvy/ranges";
import { isAllowedValue, storedTextAt, validationIndexOf } from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { linkAt } from "../links/cellLinks.ts";
import { t } from "./messages.ts";

type MessageKey = Parameters<typeof t>[0];

/** What the calculation says of an error beside its value. */
const REASONS: Readonly<Record<string, MessageKey>> = {
  "spill-merged": "error_spill_merged",
  "spill-overflow": "error_spill_overflow",
  "spill-non-empty": "error_spill_non_empty",
  "has-cycle-ref": "error_has_cycle_ref",
  "access-denied": "import_no_access",
  "file-password": "import_no_access",
  "link-has-expired": "import_no_access",
  "no-file-access": "import_no_access",
  "error-while-fetching": "import_failed",
  common: "import_failed",
  "incorrect-file-type": "import_wrong_link",
  "invalid-url": "import_wrong_link",
  "special-invalid-error": "import_wrong_range",
  "range-missing": "import_wrong_range",
  "limit-linked-file-exceeded": "import_too_much",
  "limit-linked-file-ranges-exceeded": "import_too_much",
  "limit-max-size": "import_too_much",
  "self-reference": "import_self",
  "ai-disabled": "ai_disabled",
  "no-free-requests": "ai_no_requests",
  "token-limit-exceeded": "ai_too_much",
  "range-too-large": "ai_too_much",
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

/** Explains what is wrong with a cell, or with the first one of a merged range. */
export function findCellError(model: SpreadsheetModel, sheet: number, range: Range): string | undefined {
  const { sheetData } = model.worksheet[sheet]!;
  const [row, col] = range;
  const kind = sheetData.kindAt(row, col);
  if (kind === CellKind.None) return undefined;
  if (!isInList(model, sheet, row, col)) return t("error_data_validation");
  const { errorType = "", zorvyVm } = sheetData.cell(row, col)!;
  // The value behind a picture is an error, for programs that can't show one.
  const value = kind === CellKind.Error && !zorvyVm ? sheetData.textAt(row, col)!.toUpperCase() : undefined;
  const reason = value && (REASONS[errorType] ?? (value === "#ERROR!" ? "error_formula" : undefined));
  if (reason) return t(reason);
  const address = linkAt(model, sheet, range)?.address;
  if (address && !isOpenable(address)) return t("hyperlink_error_unknown_protocol");
  return value && t(VALUES[value] ?? "other");
}

/** Whether the list of a cell's validation, if it has one, has the cell's value. */
function isInList(model: SpreadsheetModel, sheet: number, row: number, col: number): boolean {
  const worksheet = model.worksheet[sheet]!;
  const [validation] = validationIndexOf(worksheet).search([row, col, row, col]);
  if (validation?.node.type !== "list") return true;
  const isNumber = worksheet.sheetData.kindAt(row, col) === CellKind.Number;
  const value = isNumber ? worksheet.sheetData.numberAt(row, col) : storedTextAt(model, [sheet, row, col]);
  return isAllowedValue(model, [sheet, row, col], value);
}
