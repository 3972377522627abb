import type { PageSurroundings } from "../floats/Float.ts";
import type { FlowPosition } from "../flow/FlowPosition.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { ColumnPosition } from "./SectionSetup.ts";

/** Smaller differences between the heights of balanced columns are accepted. */
const PRECISION = 1;

/** The region for the columns of a section on one page. */
export interface ColumnsRegion {
  readonly columns: readonly ColumnPosition[];
  readonly height: number;
  /** As in `FlowRegion`, for the first column. */
  readonly isContinued: boolean;
  /** Whether there is already another section on the page. */
  readonly followsText: boolean;
  /** Whether the text is distributed evenly over the columns if it ends on this page. */
  readonly isBalanced: boolean;
  /** The page. `x` and `y` are the top left corner of the first column. */
  readonly surroundings: PageSurroundings;
}

/** Fills the columns in order, until the text or the page ends. */
export function fillColumns(tools: FlowTools, from: FlowPosition | undefined, region: ColumnsRegion): FilledFlow[] {
  let filled = fillUpTo(tools, from, region, region.height, region.followsText);
  if (!region.isBalanced || region.columns.length < 2 || !isWhole(filled)) return filled;
  // Finds the lowest height at which all text fits. This tries out different heights instead of calculating the result,
  // so that all rules for dividing text apply.
  let high = Math.max(...filled.map(({ height }) => height));
  for (let low = 0; high - low > PRECISION; ) {
    const middle = (low + high) / 2;
    const candidate = fillUpTo(tools, from, region, middle, true);
    if (isWhole(candidate)) {
      high = middle;
      filled = candidate;
    } else low = middle;
  }
  return filled;
}

function fillUpTo(
  tools: FlowTools,
  from: FlowPosition | undefined,
  region: ColumnsRegion,
  height: number,
  mayStayEmpty: boolean,
): FilledFlow[] {
  const { surroundings } = region;
  const filled: FilledFlow[] = [];
  for (const { x, width } of region.columns) {
    const previous = filled.at(-1);
    if (previous && (!previous.rest || previous.endedBy === "page")) break;
    const floats = [...surroundings.floats, ...filled.flatMap((column) => column.floats)];
    filled.push(
      tools.fill(previous ? previous.rest : from, {
        width,
        height,
        isColumn: true,
        isContinued: previous ? !previous.endedBy : region.isContinued,
        followsText: region.followsText || previous !== undefined,
        mayStayEmpty,
        surroundings: { ...surroundings, x: surroundings.x + x, floats },
      }),
    );
  }
  return filled;
}

function isWhole(columns: readonly FilledFlow[]): boolean {
  const { rest, endedBy } = columns.at(-1)!;
  return !rest && endedBy !== "page";
}
