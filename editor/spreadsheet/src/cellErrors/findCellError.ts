import { isOpenable } from "@zorvy/editor-shared/links";
import type { CellPath, Range } from "@zorvy/ranges";
import { hasValidValue, validationAt } from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { linkAt } from "../links/cellLinks.ts";
import { externalValueProvider } from "../outside/externalValueProvider.ts";
import { describeAllowedValues } from "../valueLists/describeAllowedValues.ts";
import { t } from "./messages.ts";

type MessageKey = Parameters<typeof t>[0];

/** Texts by the error type that the calculation stores next to the value. */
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

/** An error of a cell: its explanation, or the reason why a formula has no value from outside the workbook. */
export type CellError = { readonly text: string; readonly errorCode?: "syntax" } | { readonly outsideError: string };

/** Returns the error of a cell, or of the first cell of a merged range. */
export function findCellError(model: SpreadsheetModel, sheet: number, range: Range): CellError | undefined {
  const { sheetData } = model.worksheet[sheet]!;
  const [row, col] = range;
  const kind = sheetData.kindAt(row, col);
  if (kind === CellKind.None) return undefined;
  const invalid = explainInvalidValue(model, [sheet, row, col]);
  if (invalid) return { text: invalid };
  const unanswered = externalValueProvider.current?.cellsWithoutValue.find(
    ({ cell }) => `${cell}` === `${[sheet, row, col]}`,
  );
  if (unanswered) return { outsideError: unanswered.missing };
  const { errorType = "", zorvyVm } = sheetData.cell(row, col)!;
  // A picture in a cell has an error as its value, for programs that don't support such pictures.
  const value = kind === CellKind.Error && !zorvyVm ? sheetData.textAt(row, col)!.toUpperCase() : undefined;
  const formula = sheetData.formulaAt(row, col);
  const isUnread = value === "#ERROR!" || formula?.validation_ === false;
  const isMiscounted = value === "#VALUE!" && formula?.isMiscounted_;
  const reason =
    value && (REASONS[errorType] ?? (isUnread ? "error_formula" : isMiscounted ? "error_argument_count" : undefined));
  if (reason) return { text: t(reason), ...(reason === "error_formula" && { errorCode: "syntax" }) };
  if (value && errorType) return { outsideError: errorType };
  const address = linkAt(model, sheet, range)?.address;
  if (address && !isOpenable(address)) return { text: t("hyperlink_error_unknown_protocol") };
  return value ? { text: explainErrorValue(value) } : undefined;
}

export function explainErrorValue(value: string): string {
  return t(VALUES[value] ?? "other");
}

/** Explains why a value violates the validation of its cell, with the message of the validation if it has one. */
function explainInvalidValue(model: SpreadsheetModel, cell: CellPath): string | undefined {
  const validation = validationAt(model, cell);
  const { type = "none", error } = validation?.node ?? {};
  // An error value has its own explanation, and is only reported as invalid in a list.
  const isError = model.worksheet[cell[0]]!.sheetData.kindAt(cell[1], cell[2]) === CellKind.Error;
  if (!validation || type === "none" || (isError && type !== "list")) return undefined;
  if (hasValidValue({ model, host: sheetContext }, cell)) return undefined;
  if (type === "list") return t("error_data_validation");
  return error || t("error_invalid_value", { allowed: describeAllowedValues(validation, cell) });
}
