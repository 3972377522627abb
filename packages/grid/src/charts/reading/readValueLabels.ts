import type { ChartLayer, SeriesNode } from "@zorvy/sheet-operations";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { getBodyFont, getBodyText, type RunFont } from "./chartText.ts";

/** The contents of a data label, in this order. */
export interface PointLabel {
  readonly parts: readonly ("series" | "category" | "value" | "share")[];
  /** Text that the user typed, which replaces `parts`. */
  readonly text?: string;
  readonly separator: string;
  /** `undefined` for the number format of the cells. */
  readonly formatCode?: string;
  readonly font: RunFont;
  /** "outEnd", "inEnd", "ctr" and so on, or `undefined` if the chart type decides. */
  readonly position?: string;
}

/** The data labels of a series. */
export interface ValueLabels {
  readonly usual?: PointLabel;
  /** Labels of single points, by index. `null` for a point without a label. */
  readonly points: Readonly<Record<number, PointLabel | null>>;
}

/** A series without its own settings has those of its layer. */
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
      text: ("tx" in node && getBodyText(node.tx?.rich)) || undefined,
      separator: separator?.v_ ?? (isRound ? "\n" : "; "),
      formatCode: numFmt?.sourceLinked ? undefined : numFmt?.formatCode,
      font: getBodyFont(model, txPr, under),
      position: dLblPos?.val ?? (isStack ? "ctr" : undefined),
    };
  };
  const usual = read(labels, font);
  const points = labels.dLbl.map((own) => [own.idx?.val ?? 0, read(own, usual?.font ?? font) ?? null] as const);
  if (!usual && points.every(([, own]) => !own)) return undefined;
  return { usual, points: Object.fromEntries(points) };
}

export function valueLabelAt({ usual, points }: ValueLabels, point: number): PointLabel | undefined {
  const own = points[point];
  return own === undefined ? usual : (own ?? undefined);
}

/** Names don't fit into the slices of a pie. */
export function isOutsideSlice({ parts, position }: PointLabel): boolean {
  return position === "outEnd" || parts.includes("category") || parts.includes("series");
}
