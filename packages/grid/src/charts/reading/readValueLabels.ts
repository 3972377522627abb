import type { ChartLayer, SeriesNode } from "@zorvy/sheet-operations";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { fontOfBody, type RunFont, textOfBody } from "./chartText.ts";

/** What stands at a point, in this order. */
export interface PointLabel {
  readonly parts: readonly ("series" | "category" | "value" | "share")[];
  /** Words of the user's own, which stand in place of the parts. */
  readonly text?: string;
  readonly separator: string;
  /** Missing where it is that of the cells. */
  readonly formatCode?: string;
  readonly font: RunFont;
  /** "outEnd", "inEnd", "ctr" and so on; missing where the kind of the chart decides. */
  readonly position?: string;
}

/** What stands at the points of a series. */
export interface ValueLabels {
  readonly usual?: PointLabel;
  /** Points that differ, by their index. Null is for one without a label. */
  readonly points: Readonly<Record<number, PointLabel | null>>;
}

/** A series without settings of its own has those of its layer. */
export function readValueLabels(
  model: SpreadsheetModel,
  { group, kind }: ChartLayer,
  { dLbls }: SeriesNode,
  font: RunFont,
): ValueLabels | undefined {
  const labels = dLbls ?? group.dLbls;
  if (!labels || labels.delete?.val) return undefined;
  const isRound = kind === "pie" || kind === "doughnut";
  const isStack = /^(col|bar)-/.test(kind);
  const read = (node: PartNode<"c:CT_DLbls"> | PartNode<"c:CT_DLbl">, under: RunFont): PointLabel | undefined => {
    const parts = [
      node.showSerName?.val && ("series" as const),
      node.showCatName?.val && ("category" as const),
      node.showVal?.val && ("value" as const),
      node.showPercent?.val && ("share" as const),
    ].filter((part) => !!part);
    if (node.delete?.val || !parts.length) return undefined;
    const { numFmt, separator, dLblPos, txPr } = node;
    return {
      parts,
      text: ("tx" in node && textOfBody(node.tx?.rich)) || undefined,
      separator: separator?.v_ ?? (isRound ? "\n" : "; "),
      formatCode: numFmt?.sourceLinked ? undefined : numFmt?.formatCode,
      font: fontOfBody(model, txPr, under),
      position: dLblPos?.val ?? (isStack ? "ctr" : undefined),
    };
  };
  const usual = read(labels, font);
  const points = labels.dLbl.map((own) => [own.idx?.val ?? 0, read(own, usual?.font ?? font) ?? null] as const);
  if (!usual && points.every(([, own]) => !own)) return undefined;
  return { usual, points: Object.fromEntries(points) };
}

export function labelAt({ usual, points }: ValueLabels, point: number): PointLabel | undefined {
  const own = points[point];
  return own === undefined ? usual : (own ?? undefined);
}

/** Names don't fit into the slices of a pie. */
export function standOutside({ parts, position }: PointLabel): boolean {
  return position === "outEnd" || parts.includes("category") || parts.includes("series");
}
