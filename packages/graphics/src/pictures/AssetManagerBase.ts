import { service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { AssetRecord } from "./AssetRecord.ts";

/** What the model asks of the asset manager. A page puts its own in this place; other processes draw no pictures. */
export class AssetManagerBase {
  getAsset(_id: string): AssetRecord | undefined {
    throw new VError("AssetManagerBase.getAsset not implemented");
  }

  /** Sees to it that the bytes of an asset get here. Resolves when they are here, or have failed to come. */
  ensureDownload(_id: string): Promise<void> {
    throw new VError("AssetManagerBase.ensureDownload not implemented");
  }
}

export const assetManager = service(AssetManagerBase);
