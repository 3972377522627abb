import { assetIdOfStub, type EncodedPackage } from "@zorvy/core-contracts";
import type { AssetReference, CapturedAsset } from "@zorvy/desktop-ipc";
import type { AssetRecord } from "@zorvy/graphics";
import { when } from "@zorvy/signals";
import { fromBase64 } from "@zorvy/utils";
import type { AssetManager } from "./AssetManager.ts";

/** A PNG file with a single grey pixel. */
export const GREY_PICTURE =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==";

/** In milliseconds: how long a save waits for pictures that are still loading. */
const PICTURE_TIMEOUT_MS = 1000;

/** The pictures of a document that the user has inserted. */
export interface CapturedAssets {
  assets: CapturedAsset[];
  /** The pictures that are still loading. `assets` contains grey ones in their place. */
  missing: AssetRecord[];
}

/**
 * Returns the contents of the pictures that the user has inserted; the worker that writes the file already has those of
 * the opened file. A missing picture must not prevent the text from being saved. A failed download is tried again for
 * the next save.
 */
export async function captureAssets(snapshot: EncodedPackage, manager: AssetManager): Promise<CapturedAssets> {
  const inserted = Object.values(snapshot).flatMap((part) =>
    part instanceof Uint8Array || part.t_ !== "asset" || part.userId === undefined
      ? []
      : [{ userId: part.userId, index: part.index! }],
  );
  const isBusy = (reference: AssetReference) => manager.getAsset(assetIdOfStub(reference))?.isBusy;
  await when(() => !inserted.some(isBusy), { timeout: PICTURE_TIMEOUT_MS }).catch(() => {});
  const missing: AssetRecord[] = [];
  const assets = inserted.map(async (reference) => {
    const record = manager.getAsset(assetIdOfStub(reference));
    const source = record?.trustedSource;
    if (record && !source) missing.push(record);
    return { reference, bytes: source ? new Uint8Array(await source.arrayBuffer()) : fromBase64(GREY_PICTURE) };
  });
  for (const { id } of missing) void manager.retryDownload(id);
  return { assets: await Promise.all(assets), missing };
}
