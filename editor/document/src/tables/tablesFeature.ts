/*
 * Arranges the table actions into submenus and places them in the menus, the toolbar and the
 * context menu. Choices in a submenu are made by `actionChoice`, which ties an action such as
 * `setPen` to one argument. Entries that depend on the selection are functions that read
 * `tableSettingsStore`, and fixed ones are plain arrays. Panels and table handles are imported
 * lazily, so their modules are requested separately from this one.
 */
import { actionChoice, type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { pointsToPixels } from "@zorvy/graphics";
import { columnMarks } from "./handles/ColumnMarks.ts";
import { t } from "./messages.ts";
import { tableSettingsStore } from "./TableSettingsStore.ts";
import {
  cellKeys,
  deleteActions,
  insertActions,
  mergeAction,
  newTable,
  noBorders,
  setAlignment,
  setBorders,
  setFill,
  setPen,
  tableActionProps,
  unmergeAction,
} from "./tableActions.ts";

/**
 * Used in three places below, two of which replace the label, because "table" alone is clear just
 * within the insert menu.
 */
const sizes: Submenu = {
  name: "insertTable",
  label: t("table"),
  icon: "table",
  edits: true,
  panel: lazyComponent(() => import("./SizeGrid.tsx"), "SizeGrid"),
};

/**
 * The keys are at once the arguments of `setBorders`, the ends of the message names and, by their
 * order, the order of the menu. A new key therefore needs a `borders_` message too.
 */
const borderIcons = {
  all: "bordersAll",
  outer: "bordersOuter",
  inner: "bordersInner",
  insideH: "bordersHorizontal",
  insideV: "bordersVertical",
  left: "bordersLeft",
  right: "bordersRight",
  top: "bordersTop",
  bottom: "bordersBottom",
} as const;

/**
 * A function rather than an array, so that the selected width is worked out anew on each call.
 */
const lineWidths = () =>
  [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3, 4.5, 6].map((size) => {
    // The pen holds its width in pixels, while the menu offers points.
    const sz = pointsToPixels(size);
    // The width of the selected cells comes before that of the pen. `??` keeps a width of 0, which
    // then matches no entry. The tolerance absorbs rounding in the conversion: a difference of
    // 0.005 still counts as equal, one of 0.02 doesn't.
    const isSelected = Math.abs(sz - (tableSettingsStore.values.borderSz ?? tableSettingsStore.pen.sz)) < 0.01;
    return actionChoice(setPen, { sz }, { key: String(size), label: t("points", { size }), isSelected });
  });

const lineStyles = () =>
  (["single", "double", "dashed", "dotted"] as const).map((val) => {
    // A style in the cells that isn't one of these four leaves all entries unselected, since the
    // pen is consulted just when the cells give no style.
    const isSelected = val === (tableSettingsStore.values.borderStyle ?? tableSettingsStore.pen.val);
    return actionChoice(setPen, { val }, { key: val, label: t(`line_${val}`), isSelected });
  });

const borders: Submenu = {
  ...tableActionProps,
  name: "cellBorders",
  label: t("borders"),
  icon: "borders",
  entries: [
    ...(Object.keys(borderIcons) as (keyof typeof borderIcons)[]).map((set) =>
      actionChoice(setBorders, set, { label: t(`borders_${set}`), icon: borderIcons[set] }),
    ),
    noBorders,
    "-",
    { name: "borderWidth", label: t("line_width"), entries: lineWidths },
    { name: "borderStyle", label: t("line_style"), entries: lineStyles },
    {
      name: "borderColor",
      label: t("line_color"),
      panel: lazyComponent(() => import("./formatting/palettes.tsx"), "LinePalette"),
    },
  ],
};

const fill: Submenu = {
  ...tableActionProps,
  name: "cellFill",
  label: t("fill"),
  icon: "fill",
  panel: lazyComponent(() => import("./formatting/palettes.tsx"), "FillPalette"),
};

const alignmentIcons = { top: "alignTop", center: "alignMiddle", bottom: "alignBottom" } as const;

const alignment: Submenu = {
  ...tableActionProps,
  name: "cellAlignment",
  label: t("alignment"),
  icon: "alignMiddle",
  entries: () =>
    (["top", "center", "bottom"] as const).map((vAlign) => {
      // Has no fallback like that of the borders, so without a common value in the store no
      // alignment is marked.
      const isSelected = tableSettingsStore.values.vAlign === vAlign;
      return actionChoice(setAlignment, vAlign, {
        label: t(`align_${vAlign}`),
        icon: alignmentIcons[vAlign],
        isSelected,
      });
    }),
};

const rowsAndColumns: Submenu = {
  ...tableActionProps,
  name: "rowsAndColumns",
  label: t("rows_and_columns"),
  icon: "insertRowBelow",
  entries: [...insertActions, "-", ...deleteActions, "-", mergeAction, unmergeAction],
};

/**
 * The same condition that disables the actions hides whole groups in the toolbar and the context
 * menu.
 */
const isShown = tableActionProps.isEnabled;

/** Inserting tables, and changing their rows, columns and cells. */
export const tablesFeature: Feature = {
  actions: [
    ...cellKeys,
    newTable,
    ...insertActions,
    ...deleteActions,
    mergeAction,
    unmergeAction,
    setBorders,
    noBorders,
    setPen,
    setFill,
    setAlignment,
  ],
  menus: {
    insert: [{ order: 10, entries: [sizes] }],
    table: [
      { order: 10, entries: [{ ...sizes, label: t("insert_table") }] },
      { order: 20, entries: insertActions },
      { order: 30, entries: deleteActions },
      { order: 40, entries: [mergeAction, unmergeAction] },
      { order: 50, entries: [borders, fill, alignment] },
    ],
  },
  toolbar: [
    { order: 70, entries: [{ ...sizes, label: t("insert_table") }] },
    { order: 80, isShown, entries: [rowsAndColumns, borders, fill, alignment] },
  ],
  contextMenu: [
    {
      order: 60,
      isShown,
      // Evaluated on each call, so merging and unmerging are left out here when they aren't
      // possible. The table menu keeps both and relies on their `isEnabled`.
      entries: () => [
        { ...tableActionProps, name: "tableInsert", label: t("insert"), icon: "add", entries: insertActions },
        { ...tableActionProps, name: "tableDelete", label: t("delete"), icon: "delete", entries: deleteActions },
        tableSettingsStore.canMerge && mergeAction,
        tableSettingsStore.hasMerged && unmergeAction,
        borders,
        fill,
        alignment,
      ],
    },
  ],
  services: [columnMarks],
  slots: {
    overPages: [{ order: 30, component: lazyComponent(() => import("./handles/TableHandles.tsx"), "TableHandles") }],
  },
};
