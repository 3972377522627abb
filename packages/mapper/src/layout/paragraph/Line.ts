import type { BreakType } from "@zorvy/zizove";
import type { LineLayout } from "../PageLayout.ts";

/** A line with the data that is needed for filling pages. */
export interface Line extends LineLayout {
  /** The range of the paragraph's text in the line. */
  readonly from: number;
  readonly to: number;
  /** The space below the text that the last line on a page doesn't need. */
  readonly leading: number;
  /** The distance from the baseline of the previous line, if fixed. */
  readonly step?: number;
  /** Whether this is the last line of the paragraph. */
  readonly isLast: boolean;
  /** The break at the end of the line. */
  readonly endedBy: BreakType | undefined;
}

/** Returns a line with its height adjusted to the previous line of the paragraph. */
export function adjustToPreviousLine(above: Line, line: Line): Line {
  if (!line.step) return line;
  const baseline = line.step - (above.height - above.baseline);
  return { ...line, baseline, height: Math.max(0, baseline + line.height - line.baseline) };
}
