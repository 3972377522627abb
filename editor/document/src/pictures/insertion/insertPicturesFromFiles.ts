import { toastStore } from "@zorvy/design-system/core";
import { appStore, pageAssets } from "@zorvy/editor-shared";
import { decodePicture, type Size } from "@zorvy/graphics";
import { err, ok, pictureType, type Result } from "@zorvy/utils";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { t } from "../messages.ts";
import { imageExtensions } from "./imageTypes.ts";
import { insertPictureFromAsset, type PictureInsertion } from "./insertPictureFromAsset.ts";
import type { AcquisitionFailure } from "./RemotePictureAcquirer.ts";

/** The bytes of an image. Without a size, the picture gets that of its pixels. */
export interface PictureFile {
  readonly blob: Blob;
  readonly size?: Size;
}

type FileFailure = "unsupported" | "damaged";

/**
 * Puts pictures in the place of the selection, as one step of undo. The user is told about each file that is left out.
 * Answers whether there was one to insert.
 */
export async function insertPicturesFromFiles(files: readonly PictureFile[]): Promise<boolean> {
  if (!appStore.ensureEditing()) return false;
  const { document } = commandManager;
  const results = await Promise.all(files.map(readPictureFile));
  if (commandManager.document !== document) return false;
  const insertions = results.flatMap((result, index) => {
    if (!result.ok) tellWhyNotInserted(result.error, (files[index]!.blob as Partial<File>).name);
    return result.ok ? [result.payload] : [];
  });
  return insertions.length > 0 && insertPictures(insertions) !== undefined;
}

const insertPictures = command({ actionName: "insertPictures" }, (insertions: readonly PictureInsertion[]) =>
  insertions.map((insertion) => insertPictureFromAsset(insertion)),
);

/** Hands an image to the asset manager, if it is one that can be shown. Its bytes tell its kind, and not its name. */
export async function readPictureFile({ blob, size }: PictureFile): Promise<Result<PictureInsertion, FileFailure>> {
  // The file may change on its disk before the document is saved, and a dropped folder can't be read at all.
  const bytes = await blob.arrayBuffer().catch(() => undefined);
  if (!bytes) return err("damaged");
  const type = pictureType(new Uint8Array(bytes));
  if (!type || !imageExtensions[type]) return err("unsupported");
  const source = new Blob([bytes], { type });
  const { width, height } = size ?? (await decodePicture(source)) ?? {};
  return width && height ? ok({ asset: await pageAssets().upload(source), width, height }) : err("damaged");
}

/** Shows a toast about an image that has given no picture, with the name of its file if it has one. Answers its id. */
export function tellWhyNotInserted(reason: FileFailure | AcquisitionFailure, name?: string): string {
  const title = name ? t("file_not_inserted", { name }) : t("not_inserted");
  return toastStore.create({
    id: `picture-not-inserted ${name ?? ""}`,
    feedback: "danger",
    title,
    children: t(reason),
  });
}
