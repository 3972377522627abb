/*
 * Draws borders on the selected cells with a pen that is set up beforehand. Choosing a style or
 * colour only stores it in the shared borderPen; choosing a kind of border reads the pen, expands
 * the kind into its lines and hands the result to applyBorders through changeCells. A new pen
 * setting therefore affects later borders and leaves existing ones as they are.
 */
import { type Action, actionChoice, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { limitRangeToGrid } from "@zorvy/ranges";
import { applyBorders, type BorderSettings } from "@zorvy/sheet-operations";
import { observable, service } from "@zorvy/signals";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { t } from "./messages.ts";

/** The style and colour of new borders. */
class BorderPen {
  @observable.ref accessor style = "thin";
  /**
   * Undefined stands for the automatic colour.
   */
  @observable.ref accessor color: string | undefined;
}

export const borderPen = service(BorderPen);

type Line = keyof BorderSettings;

/** The icon and the sides of each kind of border. */
export const borderKinds = {
  all: ["bordersAll", ["top", "left", "bottom", "right", "innerHorizontal", "innerVertical"]],
  outer: ["bordersOuter", ["top", "left", "bottom", "right"]],
  inner: ["bordersInner", ["innerHorizontal", "innerVertical"]],
  insideH: ["bordersHorizontal", ["innerHorizontal"]],
  insideV: ["bordersVertical", ["innerVertical"]],
  left: ["bordersLeft", ["left"]],
  right: ["bordersRight", ["right"]],
  top: ["bordersTop", ["top"]],
  bottom: ["bordersBottom", ["bottom"]],
} as const satisfies Record<string, readonly [string, readonly Line[]]>;

export type BorderKind = keyof typeof borderKinds;

const STYLES = ["thin", "medium", "thick", "dashed", "dotted", "double", "hair"] as const;

/**
 * Gives every listed line the same style and colour. The slice drops the leading # and anything
 * after six digits, and FF goes in front as the alpha part: the line top with thin and #1a2b3c
 * becomes { top: { style: "thin", color: { rgb: "FF1A2B3C" } } }.
 */
const settingsOf = (lines: readonly Line[], style: string, color?: string): BorderSettings =>
  Object.fromEntries(
    lines.map((line) => [
      line,
      { style, color: color ? { rgb: `FF${color.slice(1, 7).toUpperCase()}` } : { auto: true } },
    ]),
  );

export const setBorders: Action<BorderKind | "none"> = {
  name: "SetBorders",
  edits: true,
  run(kind) {
    // Removal writes the style none to all six lines and leaves the pen's style and colour out.
    const { style, color } = borderPen;
    const settings =
      kind === "none" ? settingsOf(borderKinds.all[1], "none") : settingsOf(borderKinds[kind][1], style, color);
    changeCells("SetBorders", selectedPaths(), (context, paths) => applyBorders(context, paths, settings));
  },
};

const setLineStyle: Action<string> = { name: "SetBorderStyle", run: (style) => void (borderPen.style = style) };
export const setLineColor: Action<string | undefined> = {
  name: "SetBorderColor",
  run: (color) => void (borderPen.color = color),
};

const lineStyles = () =>
  STYLES.map((style) =>
    actionChoice(setLineStyle, style, { label: t(`line_${style}`), isSelected: style === borderPen.style }),
  );

/** Inner borders need several rows or columns. */
function isApplicable(kind: BorderKind): boolean {
  // One suitable range is enough. For inner, that same range must have several rows and several
  // columns: [4, 1, 4, 3] has one row and three columns, so insideV applies but insideH and inner
  // do not.
  return selectionStore.selections.some((range) => {
    const [top, left, bottom, right] = limitRangeToGrid(range);
    const [hasRows, hasColumns] = [bottom > top, right > left];
    if (kind === "inner") return hasRows && hasColumns;
    return kind === "insideH" ? hasRows : kind === "insideV" ? hasColumns : true;
  });
}

export const borderMenu: Submenu = {
  name: "cellBorders",
  label: t("borders"),
  icon: "borders",
  edits: true,
  // A function, so that the selection is read when the entries are requested and not once on
  // loading.
  entries: () => [
    ...(Object.keys(borderKinds) as BorderKind[]).map((kind) =>
      actionChoice(setBorders, kind, {
        label: t(`borders_${kind}`),
        icon: borderKinds[kind][0],
        isDisabled: !isApplicable(kind),
      }),
    ),
    actionChoice(setBorders, "none", { label: t("borders_none"), icon: "bordersNone" }),
    "-",
    { name: "borderStyle", label: t("line_style"), entries: lineStyles },
    {
      name: "borderColor",
      label: t("line_color"),
      panel: lazyComponent(() => import("./FormattingControls.tsx"), "BorderColorPanel"),
    },
  ],
};
