import type { TabInline } from "./Inline.ts";
import type { ParagraphFormat } from "./ParagraphFormat.ts";

/** Where a tab leads, from the start of the column. */
export interface TabTarget {
  readonly position: number;
  readonly kind: "left" | "right" | "center" | "decimal";
  readonly leader: string | undefined;
  /** Whether the document has set the stop. Text may follow such a one beyond the paragraph's right indent. */
  readonly isOwn: boolean;
}

/** Less than this is no way for a tab to go. */
const LEAST_WAY = 0.05;

const kinds: Record<string, TabTarget["kind"] | undefined> = {
  right: "right",
  end: "right",
  center: "center",
  decimal: "decimal",
};

/**
 * The stop after `x` in a column of a width: one of the paragraph's own, the place where its other lines begin when its
 * first line hangs out to the left of them, or the next of the evenly spaced ones.
 */
export function findTabTarget(format: ParagraphFormat, x: number, width: number): TabTarget {
  const own = format.tabs.find((stop) => stop.pos > x + LEAST_WAY && stop.val !== "bar");
  const hangsBehind = format.firstLine < 0 && format.start > x + LEAST_WAY;
  if (hangsBehind && !(own && own.pos <= format.start)) return leftStop(format.start);
  if (!own) return leftStop((Math.floor((x + LEAST_WAY) / format.tabDistance) + 1) * format.tabDistance);
  const kind = kinds[own.val ?? "left"] ?? "left";
  // Only older files reach into the margin with their stops.
  const position = kind !== "left" && format.compatibility.mode >= 15 ? Math.min(own.pos, width) : own.pos;
  return { position, kind, leader: own.leader, isOwn: true };
}

/**
 * The target of a tab that names it itself: the beginning, middle or end of the column, or of the room between the
 * indents.
 */
export function findPositionalTarget(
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
