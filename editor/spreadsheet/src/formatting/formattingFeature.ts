import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { horizontalAlignments, mergeCells, textWrap, verticalAlignments } from "./alignmentActions.ts";
import { borders, setBorders, setLineColor } from "./borderActions.ts";
import { fontSwitches, setCellFill, setCellFont } from "./fontActions.ts";
import { currencyFormats, decimalShifts, numberFormats, percentFormat, setFormat } from "./numberFormatActions.ts";

const controls = () => import("./FormattingControls.tsx");

/** How cells look. */
export const formattingFeature: Feature = {
  actions: [
    setCellFont,
    setCellFill,
    setBorders,
    setLineColor,
    setFormat,
    ...fontSwitches,
    ...horizontalAlignments,
    ...verticalAlignments,
    ...currencyFormats,
    ...decimalShifts,
    percentFormat,
    textWrap,
    mergeCells,
  ],
  menus: {
    format: [
      { order: 10, entries: [numberFormats, ...decimalShifts] },
      { order: 20, entries: fontSwitches },
      { order: 30, entries: [...horizontalAlignments, "-", ...verticalAlignments] },
      { order: 40, entries: [textWrap, mergeCells, borders] },
    ],
  },
  toolbar: [
    { order: 30, entries: [lazyComponent(controls, "CellFontFields")] },
    { order: 40, entries: [...fontSwitches, lazyComponent(controls, "CellColorButtons"), borders] },
    { order: 50, entries: [numberFormats, currencyFormats[0]!, percentFormat, ...decimalShifts] },
    { order: 60, entries: horizontalAlignments },
    { order: 70, entries: [...verticalAlignments, textWrap, mergeCells], givesWay: true },
  ],
};
