import type { Surroundings } from "../floats/Float.ts";
import type { FlowPlace } from "../flow/FlowPlace.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { ColumnPlace } from "./SectionSetup.ts";

/** Heights of columns that differ by less are balanced. */
const PRECISION = 1;

/** The room that the columns of a section have on one page. */
export interface ColumnsRoom {
  readonly columns: readonly ColumnPlace[];
  readonly height: number;
  /** As in `FlowRoom`, for the first column. */
  readonly isContinued: boolean;
  /** Whether another section stands on the page already. */
  readonly followsText: boolean;
  /** Whether the columns share the text evenly where it ends on this page. */
  readonly isBalanced: boolean;
  /** The page, with the corner of the first column. */
  readonly surroundings: Surroundings;
}

/** Fills one column after the other, until the text or the page ends. */
export function fillColumns(tools: FlowTools, from: FlowPlace | undefined, room: ColumnsRoom): FilledFlow[] {
  let filled = fillUpTo(tools, from, room, room.height, room.followsText);
  if (!room.isBalanced || room.columns.length < 2 || !isWhole(filled)) return filled;
  // The lowest columns that take all of the text. Trying them out keeps every rule about where text may be divided.
  let high = Math.max(...filled.map(({ height }) => height));
  for (let low = 0; high - low > PRECISION; ) {
    const middle = (low + high) / 2;
    const candidate = fillUpTo(tools, from, room, middle, true);
    if (isWhole(candidate)) {
      high = middle;
      filled = candidate;
    } else low = middle;
  }
  return filled;
}

function fillUpTo(
  tools: FlowTools,
  from: FlowPlace | undefined,
  room: ColumnsRoom,
  height: number,
  mayStayEmpty: boolean,
): FilledFlow[] {
  const { surroundings } = room;
  const filled: FilledFlow[] = [];
  for (const { x, width } of room.columns) {
    const previous = filled.at(-1);
    if (previous && (!previous.rest || previous.endedBy === "page")) break;
    const floats = [...surroundings.floats, ...filled.flatMap((column) => column.floats)];
    filled.push(
      tools.fill(previous ? previous.rest : from, {
        width,
        height,
        isColumn: true,
        isContinued: previous ? !previous.endedBy : room.isContinued,
        followsText: room.followsText || previous !== undefined,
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
