import { VError } from "@zorvy/utils";

/** A value that no workbook can have at that place, whatever else is in it. */
export class UnsoundValueError extends VError {}
