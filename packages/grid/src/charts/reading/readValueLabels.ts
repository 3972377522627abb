import type { ChartLayer, SeriesNode } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { fontOfBody, type RunFont } from "./chartText.ts";

/** What stands at the points of a series, in this order. */
export interface ValueLabels {
  readonly parts: readonly ("series" | "category" | "value" | "share")[];
  readonly separator: string;
  /** Missing where it is that of the cells. */
  readonly formatCode?: string;
  readonly font: RunFont;
  /** "outEnd", "inEnd", "ctr" and so on; missing where the kind of the chart decides. */
  readonly position?: string;
  /** The points without a label. */
  readonly unlabelled: readonly number[];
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
  const parts = [
    labels.showSerName?.val && ("series" as const),
    labels.showCatName?.val && ("category" as const),
    labels.showVal?.val && ("value" as const),
    labels.showPercent?.val && ("share" as const),
  ].filter((part) => !!part);
  if (!parts.length) return undefined;
  const { numFmt, separator, dLblPos, txPr } = labels;
  const isRound = kind === "pie" || kind === "doughnut";
  const isStack = /^(col|bar)-/.test(kind);
  return {
    parts,
    separator: separator?.v_ ?? (isRound ? "\n" : "; "),
    formatCode: numFmt?.sourceLinked ? undefined : numFmt?.formatCode,
    font: fontOfBody(model, txPr, font),
    position: dLblPos?.val ?? (isStack ? "ctr" : undefined),
    unlabelled: labels.dLbl.flatMap((own) => (own.delete?.val ? [own.idx?.val ?? 0] : [])),
  };
}

/** Names don't fit into the slices of a pie. */
export function standOutside({ parts, position }: ValueLabels): boolean {
  return position === "outEnd" || parts.includes("category") || parts.includes("series");
}
