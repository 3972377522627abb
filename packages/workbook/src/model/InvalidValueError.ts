import { VError } from "@zorvy/utils";

/** Thrown for a value that is invalid at its position in any workbook. */
export class InvalidValueError extends VError {}
