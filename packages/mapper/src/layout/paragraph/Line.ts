import type { BreakType } from "@zorvy/zizove";
import type { LineLayout } from "../PageLayout.ts";

/** A line, with what the filling of pages has to know of it. */
export interface Line extends LineLayout {
  /** The part of the paragraph's text that stands in it. */
  readonly from: number;
  readonly to: number;
  /** The room below the text that the last line on a page doesn't need. */
  readonly leading: number;
  /** How far its baseline stands below that of the line above, if that is fixed. */
  readonly step?: number;
  /** Whether the paragraph ends with it. */
  readonly isLast: boolean;
  /** The break that ends it. */
  readonly endedBy: BreakType | undefined;
}

/** A line as it is below another one of its paragraph. */
export function lineBelow(above: Line, line: Line): Line {
  if (!line.step) return line;
  const baseline = line.step - (above.height - above.baseline);
  return { ...line, baseline, height: Math.max(0, baseline + line.height - line.baseline) };
}
