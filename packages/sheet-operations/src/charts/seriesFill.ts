import type { NodeRecord, PartNode } from "@zorvy/workbook";
import type { ChartLayer, SeriesNode } from "./getChartInfo.ts";

type Fill = Pick<PartNode<"a:CT_ShapeProperties">, "noFill" | "solidFill" | "gradFill" | "pattFill">;

/** The colour of a series as it is written into its areas, lines and markers. */
export type SeriesFill = Pick<NodeRecord<Fill>, "noFill" | "solidFill">;

/** Returns a single colour for any kind of fill: for a gradient, the one in its middle. */
export function getFillColorNode({ solidFill, gradFill, pattFill }: Fill): PartNode<"a:CT_Color"> | undefined {
  const stops = gradFill?.gsLst?.gs ?? [];
  return solidFill ?? stops[stops.length >> 1] ?? pattFill?.fgClr;
}

/**
 * Returns the fill that has the colour of a series: that of its area, line or markers, depending on the type of the
 * chart. Returns `undefined` if the series has the automatic colour.
 */
export function findSeriesFill(kind: ChartLayer["kind"], { spPr, marker }: SeriesNode): Fill | undefined {
  const { ln } = spPr ?? {};
  const hasOnlyMarkers = kind === "scatter" || (kind.startsWith("line") && ln?.noFill);
  const fills = hasOnlyMarkers
    ? [marker?.spPr, spPr, ln, marker?.spPr?.ln]
    : kind.startsWith("line")
      ? [ln, spPr]
      : kind.startsWith("area")
        ? [spPr, ln]
        : [spPr];
  return fills.find((fill) => fill && getFillColorNode(fill)) ?? (spPr?.noFill ? spPr : undefined);
}

/** Returns a plain fill in the colour of another one, opaque unless `opacity` is given, from 0 to 1. */
export function toSolidFill(fill: NodeRecord<Fill>, opacity?: number): SeriesFill {
  const { srgbClr, scrgbClr, sysClr, prstClr, schemeClr, hslClr } = getFillColorNode(fill as Fill) ?? {};
  const choices = { srgbClr, scrgbClr, sysClr, prstClr, schemeClr, hslClr };
  const alpha = opacity === undefined ? undefined : { val: opacity };
  const [choice] = Object.entries(choices).filter(([, color]) => color);
  return choice ? { solidFill: { [choice[0]]: { ...choice[1], alpha } } } : { noFill: {} };
}
