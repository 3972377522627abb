import { toastStore } from "@zorvy/design-system/core";
import { type AssetRecord, measurePicture, type Size, toPortablePicture } from "@zorvy/graphics";
import { err, ok, pictureType, type Result } from "@zorvy/utils";
import { documentAssets } from "../assets/AssetManager.ts";
import { imageExtensions } from "../assets/imageExtensions.ts";
import { t } from "./messages.ts";
import type { AcquisitionFailure } from "./RemotePictureAcquirer.ts";

/** An image to insert, with its size in pixels. */
export interface PictureInsertion {
  readonly asset: AssetRecord;
  readonly width: number;
  readonly height: number;
}

/** An image file. Without `size`, the picture gets the size of the image. */
export interface PictureFile {
  readonly blob: Blob;
  readonly size?: Size;
  readonly isFolder?: boolean | undefined;
}

/** The reason why a file can't be inserted as a picture. */
type FileFailure = "unsupported" | "damaged" | "folder";

/** The server of the document has refused the picture. */
type ServerRefusal = "refused";

/**
 * Adds an image to the asset manager, if it is supported. The type is detected from the contents, not from the name.
 */
export async function readPictureFile(file: PictureFile): Promise<Result<PictureInsertion, FileFailure>> {
  const { blob, size, isFolder } = file;
  if (isFolder) return err("folder");
  // Reads the file now, because it may change before the document is saved.
  const bytes = await blob.arrayBuffer().catch(() => undefined);
  if (!bytes) return err("damaged");
  const type = pictureType(new Uint8Array(bytes));
  if (!type || !imageExtensions[type]) return err("unsupported");
  const source = await toPortablePicture(new Blob([bytes], { type }));
  const { width, height } = size ?? (await measurePicture(source)) ?? {};
  return width && height ? ok({ asset: await documentAssets().upload(source), width, height }) : err("damaged");
}

/**
 * Shows a notice why a picture wasn't inserted, with the name of its file if there is one. Returns the id of the
 * notice.
 */
export function showPictureFailure(reason: FileFailure | AcquisitionFailure | ServerRefusal, name?: string): string {
  const title = name
    ? t(reason === "folder" ? "folder_not_inserted" : "file_not_inserted", { name })
    : t("not_inserted");
  return toastStore.create({
    id: `picture-not-inserted ${name ?? ""}`,
    feedback: "danger",
    title,
    children: t(reason),
  });
}

/** Returns the explanation why a picture wasn't inserted, for display within a dialog. */
export function explainPictureFailure(reason: FileFailure | AcquisitionFailure): string {
  return t(reason);
}
