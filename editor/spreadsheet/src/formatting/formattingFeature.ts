/*
 * Gathers the formatting actions, menus and toolbar groups into one Feature object. The actions
 * come from the neighbouring modules; only the submenus for text colour, fill and alignment are
 * put together here. Some entries, such as fontToggles and mergeMenu, appear both in the format
 * menu and in the toolbar, so a change to one of them shows in both places. Listing workbookColors
 * under services hands over the service that adds the workbook's colours to the pickers.
 */
import { type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import {
  horizontalAlignments,
  setTextOverflow,
  textWrap,
  verticalAlignments,
  wrappingMenu,
} from "./alignmentActions.ts";
import { borderMenu, setBorders, setLineColor } from "./borderActions.ts";
import { fontSizeActions, fontToggles, setCellFill, setCellFont } from "./fontActions.ts";
import { mergeActions, mergeMenu } from "./mergeActions.ts";
import { t } from "./messages.ts";
import {
  currencyMenu,
  decimalActions,
  numberFormatMenu,
  openNumberFormats,
  percentFormat,
  setCurrency,
  setFormat,
} from "./numberFormatActions.ts";
import { workbookColors } from "./WorkbookColors.ts";

/**
 * A function, so the import of the controls starts only when a lazy component calls it. The panels
 * and the toolbar fields share it, and the module is loaded once.
 */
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

/**
 * The entries can be a fixed list, because each alignment action works out its own active state.
 */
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
    ...fontToggles,
    ...fontSizeActions,
    ...horizontalAlignments,
    ...verticalAlignments,
    setCurrency,
    ...decimalActions,
    percentFormat,
    openNumberFormats,
    textWrap,
    setTextOverflow,
    ...mergeActions,
  ],
  services: [workbookColors],
  menus: {
    format: [
      { order: 10, entries: [numberFormatMenu, ...decimalActions] },
      { order: 20, entries: [...fontToggles, ...fontSizeActions, textColor, fill] },
      { order: 30, entries: [alignment, wrappingMenu, mergeMenu, borderMenu] },
    ],
  },
  toolbar: [
    { order: 30, entries: [lazyComponent(controls, "CellFontFields")] },
    { order: 40, entries: [...fontToggles, lazyComponent(controls, "CellColorButtons"), borderMenu] },
    { order: 50, entries: [numberFormatMenu, currencyMenu, percentFormat, ...decimalActions] },
    { order: 60, entries: horizontalAlignments },
    { order: 70, entries: [...verticalAlignments, textWrap, mergeMenu], isRarelyNeeded: true },
  ],
};
