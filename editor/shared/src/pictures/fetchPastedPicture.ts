import type { AssetRecord } from "@zorvy/graphics";
import { when } from "@zorvy/signals";
import { pageAssets } from "../assets/AssetManager.ts";
import { tellWhyNotInserted } from "./readPictureFile.ts";

/**
 * Fetches a picture of pasted content. Nobody waits for it, so the user is told if it doesn't come: a file would lack
 * it.
 */
export function fetchPastedPicture(address: string): AssetRecord {
  const asset = pageAssets().uploadByURLSync(address);
  void when(() => !asset.isBusy).then(() => asset.isTrusted || tellWhyNotInserted("general"));
  return asset;
}
