/*
 * Lists the codes for a failed import and creates the error values for two of them.
 */
import { FormulaError } from "@zorvy/calculation";

/** The reasons why a cell has no data from another workbook. */
export type ImportRangeError =
  | "access-denied"
  | "common"
  | "error-while-fetching"
  | "file-password"
  | "incorrect-file-type"
  | "invalid-url"
  | "limit-linked-file-exceeded"
  | "limit-linked-file-ranges-exceeded"
  | "limit-max-size"
  | "link-has-expired"
  | "no-file-access"
  | "range-missing"
  | "self-reference"
  | "special-invalid-error";

/**
 * A cell shows #REF! here and #VALUE! below, but `explainImportError` gives both codes the same
 * text.
 */
export const RANGE_MISSING = FormulaError.of("#REF!", "range-missing");
export const INVALID_RANGE = FormulaError.of("#VALUE!", "special-invalid-error");
