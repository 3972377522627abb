import { service } from "@zorvy/signals";
import { err, ok, type Result } from "@zorvy/utils";
import { documentAssets } from "../assets/AssetManager.ts";
import { imageExtensions } from "../assets/imageExtensions.ts";

/**
 * The reason why a picture couldn't be downloaded. "unsafe" is an address that refers to a file or script instead of
 * the web.
 */
export type AcquisitionFailure = "timeout" | "general" | "unsafe";

/** Downloads images by their addresses. Both methods reject only if the caller aborts the signal. */
export class RemotePictureAcquirer {
  constructor(private readonly timeLimitMs = 20_000) {}

  /** Returns the id of the downloaded asset. */
  async downloadAsset(address: string, signal?: AbortSignal): Promise<Result<string, AcquisitionFailure>> {
    signal?.throwIfAborted();
    if (!/^(https?|data):/i.test(address)) return err("unsafe");
    const assets = documentAssets();
    const { id } = assets.uploadByURLSync(address, true);
    const timeout = AbortSignal.timeout(this.timeLimitMs);
    const source = await assets
      .waitForTrusted(id, AbortSignal.any(signal ? [signal, timeout] : [timeout]))
      .catch(() => undefined);
    if (source && imageExtensions[source.type]) return ok(id);
    assets.forgetUnused(id);
    signal?.throwIfAborted();
    return err(timeout.aborted ? "timeout" : "general");
  }

  /** Returns the contents without keeping an asset. */
  async downloadBlob(address: string, signal?: AbortSignal): Promise<Result<Blob, AcquisitionFailure>> {
    const result = await this.downloadAsset(address, signal);
    if (!result.ok) return result;
    const { source } = documentAssets().getAsset(result.payload)!;
    documentAssets().forgetUnused(result.payload);
    return ok(source!);
  }
}

export const remotePictureAcquirer = service(RemotePictureAcquirer);
