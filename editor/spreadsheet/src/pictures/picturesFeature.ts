/*
 * Adds the picture commands to the insert menu, toolbar, context menu and page overlay, and
 * carries them out. An insertion gets its files from the picker or the address dialog, then places
 * them over the sheet or writes one into a cell. For a cell, the target is fixed when the command
 * starts and handed on as `TrackedCells`, whose tracking is stopped when the dialog or the command
 * ends.
 */
import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import {
  openAddressDialog,
  type PictureFile,
  pickPictureFiles,
  readPictureFile,
  showPictureFailure,
} from "@zorvy/editor-shared/pictures";
import { setCellValueWithType } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { TrackedCells } from "../selection/TrackedCells.ts";
import { insertPictures } from "./insertPictures.ts";
import { t } from "./messages.ts";
import { cellPictureOf } from "./pictureAssetOf.ts";
import { pictureDrop } from "./pictureDrop.ts";
import { viewPicture } from "./viewPicture.ts";

/**
 * Gives a range of one cell, with equal first and last corners: active cell [4, 2] becomes [4, 2,
 * 4, 2].
 */
function followActiveCell(): TrackedCells {
  const [row, column] = selectionStore.current.activeCell;
  return new TrackedCells([row, column, row, column]);
}

const fromFile: Action = {
  name: "InsertPicture",
  label: t("from_file"),
  icon: "picture",
  edits: true,
  run: async () => void (await insertPictures(await pickPictureFiles())),
};

const fromAddress: Action = {
  name: "InsertPictureFromAddress",
  label: t("from_address"),
  icon: "link",
  edits: true,
  run() {
    const cell = followActiveCell();
    return openAddressDialog(
      (files, isInCell) => (isInCell ? insertCellPicture(files[0], cell) : insertPictures(files)),
      // A cell can't get a picture while its text is edited.
      formulaBarStore.isEditing ? undefined : t("in_cell"),
      { onHide: cell.stop },
    );
  },
};

const intoCell: Action = {
  name: "InsertCellPicture",
  label: t("into_cell"),
  edits: true,
  isEnabled: () => !formulaBarStore.isEditing,
  async run() {
    const cell = followActiveCell();
    try {
      // Without this `await`, `finally` would stop the tracking while the file is still being
      // read.
      await insertCellPicture((await pickPictureFiles())[0], cell);
    } finally {
      cell.stop();
    }
  },
};

/**
 * The context menu entry and the button over the pages share this condition, so both appear for
 * the same cells.
 */
const isViewable = () => viewPicture.isEnabled!();

/** Pictures on sheets and in cells. */
export const picturesFeature: Feature = {
  actions: [fromFile, fromAddress, intoCell, viewPicture],
  menus: { insert: [{ order: 30, entries: [fromFile, fromAddress, intoCell] }] },
  services: [pictureDrop],
  toolbar: [{ order: 90, entries: [fromFile] }],
  contextMenu: [{ order: 10, isShown: isViewable, entries: [viewPicture] }],
  slots: {
    overPages: [
      {
        order: 10,
        isShown: isViewable,
        component: lazyComponent(() => import("./PictureButton.tsx"), "PictureButton"),
      },
    ],
  },
};

/**
 * Replaces the contents of a cell with a picture, which is resized and moved with the cell. Returns whether that
 * succeeded. If not, the user has seen the reason.
 */
async function insertCellPicture(file: PictureFile | undefined, cell: TrackedCells): Promise<boolean> {
  // An empty list of files gives `undefined` for its first item, which ends here.
  if (!file) return false;
  const read = await readPictureFile(file);
  if (!read.ok) showPictureFailure(read.error, (file.blob as Partial<File>).name);
  // The cell is asked for only after the read, because it may have moved meanwhile. A failed read
  // gives `false`, so one check covers both cases.
  const path = read.ok && cell.require();
  if (!path) return false;
  const [sheet, row, column] = path;
  return changeCells("InsertCellPicture", [path], (context) =>
    setCellValueWithType(context, [sheet, row, column], cellPictureOf(read.payload)),
  );
}
