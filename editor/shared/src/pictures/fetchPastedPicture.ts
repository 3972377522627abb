import type { AssetRecord } from "@zorvy/graphics";
import { when } from "@zorvy/signals";
import { documentAssets } from "../assets/AssetManager.ts";
import { showPictureFailure } from "./readPictureFile.ts";

/**
 * Downloads a picture of pasted content in the background. Shows a notice if that fails, because the file would lack
 * the picture.
 */
export function fetchPastedPicture(address: string): AssetRecord {
  const asset = documentAssets().uploadByURLSync(address);
  void when(() => !asset.isBusy).then(() => asset.isTrusted || showPictureFailure("general"));
  return asset;
}
