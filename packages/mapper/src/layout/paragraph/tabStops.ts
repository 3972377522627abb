import type { ParagraphFormat } from "./ParagraphFormat.ts";

/** Where a tab leads, from the start of the column. */
export interface TabTarget {
  readonly position: number;
  readonly kind: "left" | "right" | "center" | "decimal";
  readonly leader: string | undefined;
}

/** Less than this is no way for a tab to go. */
const LEAST_WAY = 0.05;

const kinds: Record<string, TabTarget["kind"]> = {
  right: "right",
  end: "right",
  center: "center",
  decimal: "decimal",
};

/**
 * The stop after `x`: one of the paragraph's own, the place where its other lines begin when its first line hangs out to
 * the left of them, or the next of the evenly spaced ones.
 */
export function findTabTarget(format: ParagraphFormat, x: number): TabTarget {
  const own = format.tabs.find((stop) => stop.pos > x + LEAST_WAY && stop.val !== "bar");
  const hangsBehind = format.firstLine < 0 && format.start > x + LEAST_WAY;
  if (hangsBehind && !(own && own.pos < format.start)) return leftStop(format.start);
  if (own) return { position: own.pos, kind: kinds[own.val ?? "left"] ?? "left", leader: own.leader };
  return leftStop((Math.floor((x + LEAST_WAY) / format.tabDistance) + 1) * format.tabDistance);
}

function leftStop(position: number): TabTarget {
  return { position, kind: "left", leader: undefined };
}
