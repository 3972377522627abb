import { imageExtensions, type PictureInsertion } from "@zorvy/editor-shared/pictures";
import type { PictureAsset, PictureValue } from "@zorvy/sheet-operations";

/** What a workbook holds of a picture that the page has read. */
export function assetOf({ asset }: PictureInsertion): PictureAsset {
  const { reference, hash, source } = asset;
  const contentType = source!.type;
  return {
    content: { t_: "asset", ...reference, hash, size: source!.size },
    contentType,
    contentExtension: imageExtensions[contentType] ?? "png",
  };
}

/** The value of a cell that such a picture fills. */
export function cellPictureOf(picture: PictureInsertion): PictureValue {
  return { picture: assetOf(picture), hash: picture.asset.hash! };
}
