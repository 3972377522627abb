import type { RangePath } from "@zorvy/ranges";
import type { ChartInfo } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { RunFont } from "./chartText.ts";

/** The workbook and the chart that is read. */
export interface ChartSource {
  readonly model: SpreadsheetModel;
  /** The sheet of the chart. References without a sheet name refer to it. */
  readonly sheet: number;
  readonly info: ChartInfo;
  /** The default font of all text. */
  readonly font: RunFont;
  /** Collects the ranges that were read. */
  readonly paths: RangePath[];
}
