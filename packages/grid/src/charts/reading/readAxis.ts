import type { PartNode } from "@zorvy/workbook";
import type { ChartSource } from "./ChartSource.ts";
import { fontOfBody, type RunFont } from "./chartText.ts";
import { colorOfFill, TRANSPARENT } from "./elementStyles.ts";
import { type ChartText, readTitle } from "./readTitle.ts";

export interface ChartAxis {
  readonly id: number;
  readonly isShown: boolean;
  readonly hasLabels: boolean;
  readonly side: "top" | "bottom" | "left" | "right";
  readonly isReversed: boolean;
  readonly isLogarithmic: boolean;
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  /** Missing where it is that of the cells. */
  readonly formatCode?: string;
  readonly gridColor?: string;
  readonly font: RunFont;
  readonly title?: ChartText;
}

type AxisNode = Partial<PartNode<"c:CT_ValAx">>;

const SIDES = { t: "top", b: "bottom", l: "left", r: "right" } as const;
const GRID_COLOR = "#D9D9D9";

/** The axis with an id, as a group of series names it. */
export function readAxis(source: ChartSource, id: number): ChartAxis | undefined {
  const { model, font } = source;
  const { valAx, catAx, dateAx } = source.info.plotArea;
  const axes: readonly AxisNode[] = [...valAx, ...catAx, ...dateAx];
  const axis = axes.find(({ axId }) => axId?.val === id);
  if (!axis) return undefined;
  const { scaling, numFmt, majorGridlines, axPos } = axis;
  const side = SIDES[(axPos?.val ?? "b") as keyof typeof SIDES] ?? "bottom";
  const gridColor = majorGridlines && (colorOfFill(majorGridlines.spPr?.ln, model.theme) ?? GRID_COLOR);
  return {
    id,
    isShown: !axis.delete?.val,
    hasLabels: axis.tickLblPos?.val !== "none",
    side,
    isReversed: scaling?.orientation?.val === "maxMin",
    isLogarithmic: !!scaling?.logBase,
    min: scaling?.min?.val,
    max: scaling?.max?.val,
    step: axis.majorUnit?.val,
    formatCode: numFmt?.sourceLinked ? undefined : numFmt?.formatCode,
    gridColor: gridColor === TRANSPARENT ? undefined : gridColor,
    font: fontOfBody(model, axis.txPr, font),
    title: readTitle(source, axis.title, { ...font, isBold: true }),
  };
}
