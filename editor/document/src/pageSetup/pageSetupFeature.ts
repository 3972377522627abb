/*
 * Describes the page setup menus and registers their actions. Submenus that show a current choice
 * build their entries on request from the geometry of the current section, so selection marks and
 * descriptions follow the cursor. Choosing an entry runs an action from `pageActions.ts` with the
 * entry's value. For margins and paper size, a last entry opens the dialog and counts as selected
 * when no preset matches.
 */
import { formatDecimal } from "@zorvy/design-system/core";
import { actionChoice, type Feature, papers, type Submenu } from "@zorvy/editor-shared";
import { unitRatios } from "@zorvy/utils";
import { sectionBreakTypes } from "./breaks.ts";
import { geometryOf } from "./geometry.ts";
import { marginMarks } from "./MarginMarks.ts";
import { t } from "./messages.ts";
import {
  bodyActionProps,
  columnBreak,
  dragMargin,
  openPageSetup,
  pageBreak,
  sectionBreak,
  setColumns,
  setMargins,
  setOrientation,
  setPaper,
} from "./pageActions.ts";
import { findPaper, findPreset, marginPresets, orientationOf } from "./presets.ts";
import { currentSection } from "./sections.ts";

/**
 * A function, not a constant, because the current section changes with the selection.
 */
const shown = () => geometryOf(currentSection());
/**
 * Drops the sign, because a negative top or bottom margin has the same size and differs only in
 * how a long header affects the text.
 */
const inCentimeters = (pixels: number) => formatDecimal(Math.abs(pixels) / unitRatios.pixelsPerCentimeter);

function describeMargins(margins: typeof marginPresets.normal): string {
  const side = (name: keyof typeof margins) => `${t(name)} ${inCentimeters(margins[name])} ${t("cm")}`;
  return `${side("top")}, ${side("bottom")}\n${side("right")}, ${side("left")}`;
}

const margins: Submenu = {
  name: "pageMargins",
  label: t("margins"),
  icon: "margins",
  edits: true,
  entries() {
    const { pgMar } = shown();
    // Compares just the four side margins, with a tolerance of 0.75 pixels, so rounded lengths
    // from a file still match and header, footer and gutter don't matter.
    const preset = findPreset(marginPresets, pgMar);
    // The custom entry shows the real lengths only if no preset matches; otherwise the selected
    // preset already shows them.
    const description = preset ? t("custom_text") : describeMargins(pgMar);
    return [
      ...(Object.keys(marginPresets) as (keyof typeof marginPresets)[]).map((name) =>
        actionChoice(setMargins, name, {
          label: t(name),
          description: describeMargins(marginPresets[name]),
          isSelected: name === preset,
        }),
      ),
      "-",
      actionChoice(openPageSetup, undefined, { key: "margins", label: t("custom"), description, isSelected: !preset }),
    ];
  },
};

const orientation: Submenu = {
  name: "pageOrientation",
  label: t("orientation"),
  icon: "landscape",
  edits: true,
  entries: () =>
    (["portrait", "landscape"] as const).map((name) =>
      actionChoice(setOrientation, name, {
        label: t(name),
        icon: name,
        isSelected: name === orientationOf(shown().pgSz),
      }),
    ),
};

const size: Submenu = {
  name: "pageSize",
  label: t("size"),
  icon: "page",
  edits: true,
  entries() {
    const { pgSz } = shown();
    // Ignores orientation, so a landscape page still selects its paper. A custom size is described
    // as it is, with the actual width first.
    const paper = findPaper(pgSz);
    const describe = ({ w, h }: typeof pgSz) => `${inCentimeters(w)} × ${inCentimeters(h)} ${t("cm")}`;
    const description = paper ? t("custom_text") : describe(pgSz);
    return [
      ...(Object.keys(papers) as (keyof typeof papers)[]).map((name) =>
        actionChoice(setPaper, name, { label: name, description: describe(papers[name]), isSelected: name === paper }),
      ),
      "-",
      actionChoice(openPageSetup, undefined, { key: "size", label: t("custom"), description, isSelected: !paper }),
    ];
  },
};

const columns: Submenu = {
  name: "pageColumns",
  label: t("columns"),
  icon: "columns",
  edits: true,
  isEnabled: setColumns.isEnabled,
  entries() {
    const { num, equalWidth } = shown().cols;
    // Nothing is selected for columns of unequal width, even if there are two or three of them,
    // nor for more than three.
    return ([1, 2, 3] as const).map((count) =>
      actionChoice(setColumns, count, { label: t(`columns_${count}`), isSelected: equalWidth && count === num }),
    );
  },
};

/**
 * These entries don't depend on the selection, so unlike in the other submenus the list is built
 * once.
 */
const sectionBreaks: Submenu = {
  ...bodyActionProps,
  name: "insertSectionBreak",
  label: t("section_break"),
  icon: "sectionBreak",
  entries: sectionBreakTypes.map((type) => actionChoice(sectionBreak, type, { label: t(type) })),
};

/** Page size, margins, columns, and page, column and section breaks. */
export const pageSetupFeature: Feature = {
  actions: [
    setMargins,
    setOrientation,
    setPaper,
    setColumns,
    dragMargin,
    openPageSetup,
    pageBreak,
    columnBreak,
    sectionBreak,
  ],
  menus: {
    insert: [{ order: 30, entries: [pageBreak, columnBreak, sectionBreaks] }],
    page: [
      { order: 10, entries: [margins, orientation, size, columns] },
      { order: 90, entries: [openPageSetup] },
    ],
  },
  toolbar: [{ order: 70, isRarelyNeeded: true, entries: [pageBreak] }],
  services: [marginMarks],
};
