import type { RangePath } from "@zorvy/ranges";
import type { ChartInfo } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { RunFont } from "./chartText.ts";

/** What the parts of a chart are read from. */
export interface ChartSource {
  readonly model: SpreadsheetModel;
  /** The sheet that the chart lies on. References without a sheet mean this one. */
  readonly sheet: number;
  readonly info: ChartInfo;
  /** The look of all texts that have none of their own. */
  readonly font: RunFont;
  /** Gets the cells that were read. */
  readonly paths: RangePath[];
}
