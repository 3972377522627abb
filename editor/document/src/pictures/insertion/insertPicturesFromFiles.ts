import { appStore } from "@zorvy/editor-shared";
import {
  type PictureFile,
  type PictureInsertion,
  readPictureFile,
  showPictureFailure,
} from "@zorvy/editor-shared/pictures";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { insertPictureFromAsset } from "./insertPictureFromAsset.ts";

/**
 * Replaces the selection by pictures, as one undo step. Notifies the user about each file that can't be inserted.
 * Returns whether any picture was inserted.
 */
export async function insertPicturesFromFiles(files: readonly PictureFile[]): Promise<boolean> {
  if (!appStore.ensureEditing()) return false;
  const { document } = commandManager;
  const results = await Promise.all(files.map(readPictureFile));
  if (commandManager.document !== document) return false;
  const insertions = results.flatMap((result, index) => {
    if (!result.ok) showPictureFailure(result.error, (files[index]!.blob as Partial<File>).name);
    return result.ok ? [result.payload] : [];
  });
  return insertions.length > 0 && insertPictures(insertions) !== undefined;
}

const insertPictures = command({ actionName: "insertPictures" }, (insertions: readonly PictureInsertion[]) =>
  insertions.map((insertion) => insertPictureFromAsset(insertion)),
);
