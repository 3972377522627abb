import { type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { horizontalAlignments, setTextOverflow, textWrap, verticalAlignments, wrapping } from "./alignmentActions.ts";
import { borders, setBorders, setLineColor } from "./borderActions.ts";
import { fontSizeSteps, fontSwitches, setCellFill, setCellFont } from "./fontActions.ts";
import { mergeActions, merges } from "./mergeActions.ts";
import { t } from "./messages.ts";
import {
  currencies,
  decimalShifts,
  numberFormats,
  openNumberFormats,
  percentFormat,
  setCurrency,
  setFormat,
} from "./numberFormatActions.ts";
import { workbookColors } from "./WorkbookColors.ts";

const controls = () => import("./FormattingControls.tsx");

const textColor: Submenu = {
  name: "textColor",
  label: t("text_color"),
  icon: "textColor",
  edits: true,
  panel: lazyComponent(controls, "TextColorPanel"),
};
const fill: Submenu = {
  name: "fill",
  label: t("fill"),
  icon: "fill",
  edits: true,
  panel: lazyComponent(controls, "FillPanel"),
};

const alignment: Submenu = {
  name: "alignment",
  label: t("alignment"),
  icon: "alignLeft",
  edits: true,
  entries: [...horizontalAlignments, "-", ...verticalAlignments],
};

/** The formatting of cells. */
export const formattingFeature: Feature = {
  actions: [
    setCellFont,
    setCellFill,
    setBorders,
    setLineColor,
    setFormat,
    ...fontSwitches,
    ...fontSizeSteps,
    ...horizontalAlignments,
    ...verticalAlignments,
    setCurrency,
    ...decimalShifts,
    percentFormat,
    openNumberFormats,
    textWrap,
    setTextOverflow,
    ...mergeActions,
  ],
  services: [workbookColors],
  menus: {
    format: [
      { order: 10, entries: [numberFormats, ...decimalShifts] },
      { order: 20, entries: [...fontSwitches, ...fontSizeSteps, textColor, fill] },
      { order: 30, entries: [alignment, wrapping, merges, borders] },
    ],
  },
  toolbar: [
    { order: 30, entries: [lazyComponent(controls, "CellFontFields")] },
    { order: 40, entries: [...fontSwitches, lazyComponent(controls, "CellColorButtons"), borders] },
    { order: 50, entries: [numberFormats, currencies, percentFormat, ...decimalShifts] },
    { order: 60, entries: horizontalAlignments },
    { order: 70, entries: [...verticalAlignments, textWrap, merges], givesWay: true },
  ],
};
