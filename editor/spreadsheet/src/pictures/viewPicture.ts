import { type Action, lazyComponent, openDialog } from "@zorvy/editor-shared";
import type { Picture } from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { cellPicturesStore } from "./CellPicturesStore.ts";
import { t } from "./messages.ts";

const viewer = lazyComponent(() => import("./PictureViewer.tsx"), "PictureViewer");

/** In pixels: the margins of the dialog around the picture, and its minimum width. */
const [MARGINS, MIN_WIDTH] = [48, 400];

/** Returns the picture in the active cell, or `undefined` until it is loaded. */
function activePicture(): Picture | undefined {
  const [row, column] = selectionStore.activeCell;
  const name = sheetsStore.worksheet?.sheetData.cell(row, column)?.zorvyVm;
  return name === undefined ? undefined : cellPicturesStore.pictureOf(name);
}

/** Shows the picture of the active cell in its original size, as far as the window has space. */
export const viewPicture: Action = {
  name: "ViewCellPicture",
  label: t("view"),
  icon: "zoomIn",
  isEnabled: () => !!activePicture()?.content,
  run() {
    const picture = activePicture()!;
    const width = clamp(picture.content!.width + MARGINS, MIN_WIDTH, Math.max(innerWidth - MARGINS, MIN_WIDTH));
    return openDialog(viewer, { picture }, { modalProps: { width } });
  },
};
