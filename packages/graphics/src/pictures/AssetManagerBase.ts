import { service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { AssetRecord } from "./AssetRecord.ts";

/** The part of the asset manager that the model uses. Pages replace this service; other processes draw no pictures. */
export class AssetManagerBase {
  getAsset(_id: string): AssetRecord | undefined {
    throw new VError("AssetManagerBase.getAsset not implemented");
  }

  /** Downloads the bytes of an asset if necessary. Resolves when they are there or the download has failed. */
  ensureDownload(_id: string): Promise<void> {
    throw new VError("AssetManagerBase.ensureDownload not implemented");
  }
}

export const assetManager = service(AssetManagerBase);
