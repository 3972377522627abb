/*
 * Defines the keyboard commands for the selected drawing, and its entry in the context menu. The
 * commands built by `onDrawing` are enabled only while a drawing on the active sheet is selected.
 * Moving, deleting and deselecting go through the drawings store, which ignores moves and
 * deletions on a locked sheet.
 */
import { type Action, type Feature, floatingObjectActions } from "@zorvy/editor-shared";
import { nudgeDrawing } from "@zorvy/grid";
import { createMessages } from "@zorvy/i18n";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { drawingsStore } from "./DrawingsStore.ts";
import { pasteDrawing, selectedDrawing } from "./pasteDrawing.ts";

const { t } = createMessages({ delete: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" } });

/** In pixels, for arrow keys with Shift. */
const LARGE_STEP = 10;
/**
 * Unit steps as x and y. The y axis points down, so `Up` is negative.
 */
const WAYS = { Up: [0, -1], Down: [0, 1], Left: [-1, 0], Right: [1, 0] } as const;

/**
 * Actions count as edits by default; one that changes nothing must override `edits`.
 */
const onDrawing = (name: string, keys: readonly string[], run: () => void): Action => ({
  name,
  keys,
  edits: true,
  isEnabled: () => !!drawingsStore.selectedDrawing,
  run,
});

/**
 * Makes two actions for each direction. For example, `Left` with 10 becomes `NudgeDrawingLeft10`
 * on `Shift+ArrowLeft`, with the step x = -10, y = 0.
 */
const nudges = Object.entries(WAYS).flatMap(([way, [x, y]]) =>
  [1, LARGE_STEP].map((length) => ({
    ...onDrawing(`NudgeDrawing${way}${length}`, [`${length > 1 ? "Shift+" : ""}Arrow${way}`], () => {
      const { cs, rs } = gridDataStore;
      // Read on every run, so a held key continues from where the previous step has left the
      // drawing.
      const { position } = drawingsStore.selected!;
      const step = { x: x * length, y: y * length };
      drawingsStore.place("MoveDrawing", nudgeDrawing(position, step, { x: cs.at(0), y: rs.at(0) }));
    }),
    repeats: true,
  })),
);

const remove: Action = {
  ...onDrawing("DeleteDrawing", ["Delete", "Backspace"], () => drawingsStore.removeSelected()),
  label: t("delete"),
  icon: "delete",
};

const walking = floatingObjectActions({
  all: () => drawingsStore.drawings.map(({ anchorIndex }) => anchorIndex),
  selected: () => drawingsStore.selectedDrawing?.anchorIndex,
  select(anchorIndex) {
    drawingsStore.select(anchorIndex);
    // `select` does nothing if the cell being edited can't take its text, so there may be no
    // drawing to scroll to.
    if (!drawingsStore.selected) return;
    const { x, y } = drawingsStore.selected.position;
    // The scroll target is a row and then a column, so y comes before x.
    scrollStore.updateScroll([gridDataStore.rs.indexAt(y), gridDataStore.cs.indexAt(x)]);
  },
});

/** The commands for the selected chart or picture. */
export const drawingsFeature: Feature = {
  actions: [
    ...walking,
    ...nudges,
    onDrawing("DuplicateDrawing", ["Mod+KeyD"], () => pasteDrawing(selectedDrawing()!)),
    remove,
    { ...onDrawing("LeaveDrawing", ["Escape"], () => drawingsStore.deselect()), edits: false },
  ],
  contextMenu: [{ order: 30, isShown: remove.isEnabled!, entries: [remove] }],
  services: [drawingsStore],
};
