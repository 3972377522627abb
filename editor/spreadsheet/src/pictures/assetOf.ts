import { imageExtensions, type PictureInsertion } from "@zorvy/editor-shared/pictures";
import type { PictureAsset, PictureValue } from "@zorvy/sheet-operations";

/**
 * What a workbook holds of a picture. Its bytes may still be on their way; one that never comes is saved as a grey PNG
 * file.
 */
export function assetOf({ asset }: Pick<PictureInsertion, "asset">): PictureAsset {
  const { reference, hash, source } = asset;
  const contentType = source?.type ?? "image/png";
  return {
    content: { t_: "asset", ...reference, ...(source && { hash, size: source.size }) },
    contentType,
    contentExtension: imageExtensions[contentType] ?? "png",
  };
}

/** The value of a cell that such a picture fills. */
export function cellPictureOf(picture: PictureInsertion): PictureValue {
  return { picture: assetOf(picture), name: picture.asset.hash! };
}
