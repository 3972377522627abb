/*
 * Turns one axis of a chart's plot area into plain data for drawing. `readAxis` looks up the id
 * among value, category and date axes alike, then combines the node's own settings with the
 * direction of the axis that it crosses. `crossingOf` works out where the axis stands, and fonts
 * and titles come from shared readers. An unknown id gives `undefined`.
 */
import { createMessages } from "@zorvy/i18n";
import type { PartNode } from "@zorvy/workbook";
import type { ChartSource } from "./ChartSource.ts";
import { getBodyFont, type RunFont } from "./chartText.ts";
import { getFillColor, TRANSPARENT } from "./elementStyles.ts";
import { type ChartText, readTitle } from "./readTitle.ts";
import type { TimeUnit } from "./timeSlots.ts";

export interface ChartAxis {
  readonly id: number;
  readonly isShown: boolean;
  readonly hasLabels: boolean;
  readonly side: "top" | "bottom" | "left" | "right";
  /** Position on the other axis: at one of its ends, or at a value. `undefined` if only `side` is known. */
  readonly crossing?: "start" | "end" | number;
  /** The end of the other axis where the labels are, if they aren't next to the axis. */
  readonly labelsAt?: "start" | "end";
  /**
   * Taken from the axis that `crossAx` names; false if that axis isn't found.
   */
  readonly isOtherReversed: boolean;
  /** Only on date axes. */
  readonly time?: { readonly unit?: TimeUnit };
  readonly isReversed: boolean;
  readonly isLogarithmic: boolean;
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  /** `undefined` for the number format of the cells. */
  readonly formatCode?: string;
  /**
   * `undefined` both without gridlines and with gridlines whose line has no fill.
   */
  readonly gridColor?: string;
  readonly font: RunFont;
  readonly title?: ChartText;
}

/**
 * Partial, because category and date axes lack some fields of a value axis, such as `majorUnit` on
 * a category axis.
 */
type AxisNode = Partial<PartNode<"c:CT_ValAx">>;

const { t } = createMessages({
  title: { ru: "Название оси", en: "Axis Title", tr: "Eksen Başlığı", kk: "Ось атауы" },
});

const SIDES = { t: "top", b: "bottom", l: "left", r: "right" } as const;
/**
 * Other positions, such as `nextTo`, have no entry and leave `labelsAt` undefined.
 */
const LABEL_PLACES = { low: "start", high: "end" } as const;
const GRID_COLOR = "#D9D9D9";

/** Returns the axis with an id that a group of series refers to. */
export function readAxis(source: ChartSource, id: number): ChartAxis | undefined {
  const { model, font } = source;
  const { valAx, catAx, dateAx } = source.info.plotArea;
  const axes: readonly AxisNode[] = [...valAx, ...catAx, ...dateAx];
  const axis = axes.find(({ axId }) => axId?.val === id);
  if (!axis) return undefined;
  const { scaling, numFmt, majorGridlines, axPos } = axis;
  // The merged list no longer tells the kinds apart, so date axes are searched again; a match is
  // what sets `time`, even without a base unit.
  const date = dateAx.find(({ axId }) => axId?.val === id);
  const other = axes.find(({ axId }) => axId?.val === axis.crossAx?.val);
  const side = SIDES[(axPos?.val ?? "b") as keyof typeof SIDES] ?? "bottom";
  // Gridlines without a colour get the default grey. A transparent colour passes through here and
  // is dropped below, so "no fill" doesn't turn grey.
  const gridColor = majorGridlines && (getFillColor(majorGridlines.spPr?.ln, model.theme) ?? GRID_COLOR);
  return {
    id,
    isShown: !axis.delete?.val,
    hasLabels: axis.tickLblPos?.val !== "none",
    side,
    crossing: crossingOf(axis),
    labelsAt: LABEL_PLACES[axis.tickLblPos?.val as keyof typeof LABEL_PLACES],
    isOtherReversed: other?.scaling?.orientation?.val === "maxMin",
    time: date && { unit: date.baseTimeUnit?.val as TimeUnit | undefined },
    isReversed: scaling?.orientation?.val === "maxMin",
    isLogarithmic: !!scaling?.logBase,
    min: scaling?.min?.val,
    max: scaling?.max?.val,
    step: axis.majorUnit?.val,
    formatCode: numFmt?.sourceLinked ? undefined : numFmt?.formatCode,
    gridColor: gridColor === TRANSPARENT ? undefined : gridColor,
    font: getBodyFont(model, axis.txPr, font),
    title: readTitle(source, axis.title, { ...font, isBold: true }, axis.title && t("title")),
  };
}

/**
 * An explicit value wins, even 0. Otherwise `min` gives "start", `max` gives "end", and any other
 * `crosses` value gives 0; with neither element the result is `undefined`, which leaves only
 * `side` to place the axis.
 */
function crossingOf({ crosses, crossesAt }: AxisNode): ChartAxis["crossing"] {
  if (crossesAt?.val !== undefined) return crossesAt.val;
  return (crosses && ({ min: "start", max: "end" } as const)[crosses.val as "min"]) ?? (crosses ? 0 : undefined);
}
