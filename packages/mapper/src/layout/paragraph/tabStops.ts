import type { TabInline } from "./Inline.ts";
import type { ParagraphFormat } from "./ParagraphFormat.ts";

/** The position that a tab moves to, relative to the start of the column. */
export interface TabTarget {
  readonly position: number;
  readonly kind: "left" | "right" | "center" | "decimal";
  readonly leader: string | undefined;
  /**
   * Whether the position is set in the document. Text after such a tab can extend beyond the right indent of the
   * paragraph.
   */
  readonly isOwn: boolean;
}

/** Minimum width of a tab, to ignore rounding errors. */
const MIN_TAB_WIDTH = 0.05;

const kinds: Record<string, TabTarget["kind"] | undefined> = {
  right: "right",
  end: "right",
  center: "center",
  decimal: "decimal",
};

/**
 * Returns the next tab position after `x`: a tab stop of the paragraph, the indent of its other lines if the first line
 * has a hanging indent, or the next default tab stop.
 */
export function findTabTarget(format: ParagraphFormat, x: number, width: number): TabTarget {
  const own = format.tabs.find((stop) => stop.pos > x + MIN_TAB_WIDTH && stop.val !== "bar");
  const hangsBehind = format.firstLine < 0 && format.start > x + MIN_TAB_WIDTH;
  if (hangsBehind && !(own && own.pos <= format.start)) return leftStop(format.start);
  if (!own) return leftStop((Math.floor((x + MIN_TAB_WIDTH) / format.tabDistance) + 1) * format.tabDistance);
  const kind = kinds[own.val ?? "left"] ?? "left";
  // Tab stops can be in the right margin only in older files.
  const position = kind !== "left" && format.compatibility.mode >= 15 ? Math.min(own.pos, width) : own.pos;
  return { position, kind, leader: own.leader, isOwn: true };
}

/**
 * Returns the position for a tab with its own alignment: the start, centre or end of the column, or of the area between
 * the indents.
 */
export function findPositionalTabTarget(
  format: ParagraphFormat,
  stop: NonNullable<TabInline["stop"]>,
  width: number,
): TabTarget {
  const [start, end] = stop.relativeTo === "indent" ? [format.start, width - format.end] : [0, width];
  const kind = kinds[stop.alignment ?? "left"] ?? "left";
  const position = kind === "left" ? start : kind === "center" ? (start + end) / 2 : end;
  return { position, kind, leader: stop.leader, isOwn: true };
}

function leftStop(position: number): TabTarget {
  return { position, kind: "left", leader: undefined, isOwn: false };
}
