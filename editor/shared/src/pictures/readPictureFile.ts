import { toastStore } from "@zorvy/design-system/core";
import { type AssetRecord, measurePicture, type Size, toPortablePicture } from "@zorvy/graphics";
import { err, ok, pictureType, type Result } from "@zorvy/utils";
import { pageAssets } from "../assets/AssetManager.ts";
import { imageExtensions } from "../assets/imageExtensions.ts";
import { t } from "./messages.ts";
import type { AcquisitionFailure } from "./RemotePictureAcquirer.ts";

/** An image, and the size in pixels that it would like to have. */
export interface PictureInsertion {
  readonly asset: AssetRecord;
  readonly width: number;
  readonly height: number;
}

/** The bytes of an image. Without a size, the picture gets that of its file. */
export interface PictureFile {
  readonly blob: Blob;
  readonly size?: Size;
  readonly isFolder?: boolean | undefined;
}

/** Why a file gives no picture: it is none of a kind that can be inserted, or its bytes can't be read. */
type FileFailure = "unsupported" | "damaged" | "folder";

/** The server that keeps the document wants no such picture there. */
type ServerRefusal = "refused";

/** Hands an image to the asset manager, if it is one that can be shown. Its bytes tell its kind, and not its name. */
export async function readPictureFile(file: PictureFile): Promise<Result<PictureInsertion, FileFailure>> {
  const { blob, size, isFolder } = file;
  if (isFolder) return err("folder");
  // The file may change on its disk before the document is saved.
  const bytes = await blob.arrayBuffer().catch(() => undefined);
  if (!bytes) return err("damaged");
  const type = pictureType(new Uint8Array(bytes));
  if (!type || !imageExtensions[type]) return err("unsupported");
  const source = await toPortablePicture(new Blob([bytes], { type }));
  const { width, height } = size ?? (await measurePicture(source)) ?? {};
  return width && height ? ok({ asset: await pageAssets().upload(source), width, height }) : err("damaged");
}

/** Shows a toast about an image that has given no picture, with the name of its file if it has one. Returns its id. */
export function tellWhyNotInserted(reason: FileFailure | AcquisitionFailure | ServerRefusal, name?: string): string {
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

/** Says in words why an image has given no picture, for a dialog that has a place for them. */
export function explainPictureFailure(reason: FileFailure | AcquisitionFailure): string {
  return t(reason);
}
