import { assetIdOfStub, type EncodedPackage } from "@zorvy/core-contracts";
import type { CapturedAsset } from "@zorvy/desktop-ipc";
import { fromBase64 } from "@zorvy/utils";
import type { AssetManager } from "./AssetManager.ts";

/** A PNG file of one grey pixel. */
export const GREY_PICTURE =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==";

/**
 * The bytes of the pictures in a package that the user has inserted; those of the opened file are with the worker that
 * writes it. A picture that could not be fetched is saved grey, as it is shown: it must not keep the text from being saved.
 */
export function captureAssets(snapshot: EncodedPackage, assets: AssetManager): Promise<CapturedAsset[]> {
  const inserted = Object.values(snapshot).flatMap((part) =>
    part instanceof Uint8Array || part.t_ !== "asset" || part.userId === undefined
      ? []
      : [{ userId: part.userId, index: part.index! }],
  );
  return Promise.all(
    inserted.map(async (reference) => {
      const source = await assets.waitForTrusted(assetIdOfStub(reference)).catch(() => undefined);
      const bytes = source ? new Uint8Array(await source.arrayBuffer()) : fromBase64(GREY_PICTURE);
      return { reference, bytes };
    }),
  );
}
