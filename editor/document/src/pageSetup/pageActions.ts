/*
 * Wraps the page setup commands as actions for menus, shortcuts and margin dragging. An action
 * that changes the page turns its option into a geometry change and hands it to a command, which
 * returns a fault if too little space would remain; the fault then becomes a warning. The column
 * and break actions are disabled while a header or footer is being edited.
 */
import { toastStore } from "@zorvy/design-system/core";
import { type Action, lazyComponent, openDialog, papers } from "@zorvy/editor-shared";
import type { SectionNode } from "@zorvy/zizove";
import { activePage } from "../selection/activeStory.ts";
import { keepSelectionInPlace } from "../selection/screen/keepReadingPosition.ts";
import {
  canInsertBreak,
  insertColumnBreak,
  insertPageBreak,
  insertSectionBreak,
  type SectionBreakType,
} from "./breaks.ts";
import { changeGeometry, type GeometryChangeOf, setSectionMargins } from "./changeGeometry.ts";
import type { GeometryChange, GeometryFault } from "./geometry.ts";
import { t } from "./messages.ts";
import { equalColumns, marginPresets, type Orientation, orientationOf, rotatePage } from "./presets.ts";
import { sectionsIn } from "./sections.ts";
import { canSetColumns, setSectionColumns } from "./setSectionColumns.ts";

/**
 * Fault codes double as message keys, so a new `GeometryFault` also needs a text under the same
 * name.
 */
function notifyIfRejected(fault: GeometryFault | undefined): void {
  if (fault) toastStore.create({ id: "page-setup", feedback: "warning", title: t("refused"), children: t(fault) });
}

/** Returns an action that changes the selected sections, and those that share their pages. */
function onPages<Options>(name: string, change: (options: Options) => GeometryChangeOf): Action<Options> {
  return {
    name,
    edits: true,
    run(options) {
      keepSelectionInPlace();
      notifyIfRejected(changeGeometry(sectionsIn("section"), change(options)));
    },
  };
}

/**
 * The presets contain the four side margins only. `geometryOf` merges them into the current ones,
 * so header, footer and gutter distances keep their values.
 */
export const setMargins = onPages("pageMargins", (name: keyof typeof marginPresets) => () => ({
  pgMar: marginPresets[name],
}));

/**
 * Rotates each section's own size: 600 by 800 becomes 800 by 600 for landscape, while a page that
 * is already landscape stays as it is.
 */
export const setOrientation = onPages("pageOrientation", (orientation: Orientation) => (section) => ({
  pgSz: rotatePage(section.getPgSz(), orientation),
}));

/**
 * Keeps the orientation of each section, so a landscape page gets the new paper in landscape too.
 */
export const setPaper = onPages("pageSize", (name: keyof typeof papers) => (section) => ({
  pgSz: rotatePage(papers[name], orientationOf(section.getPgSz())),
}));

export const dragMargin: Action<{ section: SectionNode; pgMar: GeometryChange["pgMar"] }> = {
  name: "dragPageMargin",
  edits: true,
  run: ({ section, pgMar }) => notifyIfRejected(setSectionMargins(section, pgMar)),
};

export const setColumns: Action<number> = {
  name: "pageColumns",
  edits: true,
  isEnabled: () => !activePage() && canSetColumns(),
  run(count) {
    keepSelectionInPlace();
    notifyIfRejected(setSectionColumns(equalColumns(count)));
  },
};

const dialog = lazyComponent(() => import("./PageSetupDialog.tsx"), "PageSetupDialog");

export const openPageSetup: Action = {
  name: "pageSetup",
  label: t("open_dialog"),
  icon: "settings",
  edits: true,
  run: () => openDialog(dialog, {}),
};

/**
 * The section break submenu spreads these too, so it is disabled together with its entries.
 */
export const bodyActionProps = { edits: true, isEnabled: () => !activePage() && canInsertBreak() };

export const pageBreak: Action = {
  ...bodyActionProps,
  name: "insertPageBreak",
  label: t("page_break"),
  icon: "pageBreak",
  keys: ["Mod+Enter"],
  run: () => insertPageBreak(),
};

export const columnBreak: Action = {
  ...bodyActionProps,
  name: "insertColumnBreak",
  label: t("column_break"),
  icon: "columns",
  keys: ["Mod+Shift+Enter"],
  run: () => insertColumnBreak(),
};

export const sectionBreak: Action<SectionBreakType> = {
  ...bodyActionProps,
  name: "insertSectionBreak",
  run: (type) => insertSectionBreak(type),
};
