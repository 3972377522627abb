import { imageExtensions, type PictureInsertion } from "@zorvy/editor-shared/pictures";
import type { PictureAsset, PictureValue } from "@zorvy/sheet-operations";

/**
 * Returns the representation of a picture in the workbook. Its contents may still be loading; if they never arrive, it
 * is saved as a grey PNG file.
 */
export function pictureAssetOf({ asset }: Pick<PictureInsertion, "asset">): PictureAsset {
  const { reference, hash, source } = asset;
  const contentType = source?.type ?? "image/png";
  return {
    content: { t_: "asset", ...reference, ...(source && { hash, size: source.size }) },
    contentType,
    contentExtension: imageExtensions[contentType] ?? "png",
  };
}

/** Returns the value of a cell that contains the picture. */
export function cellPictureOf(picture: PictureInsertion): PictureValue {
  return { picture: pictureAssetOf(picture), name: picture.asset.hash! };
}
