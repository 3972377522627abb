/*
 * Loads a served document's pictures and snapshot files through the current viewer host's
 * requester, which supplies the token.
 */
import { documentHost } from "@zorvy/editor-shared";
import { type AssetReference, ServedAssetManager } from "../assets/ServedAssetManager.ts";
import { ViewerHost } from "./ViewerHost.ts";

export class ViewerAssetManager extends ServedAssetManager {
  protected override requestAsset({ index }: AssetReference, signal: AbortSignal): Promise<Blob> {
    return documentHost.as(ViewerHost).requester.downloadAsset(index, signal);
  }

  /**
   * Unlike pictures, these downloads pass through the request queue with a retry count of 3.
   */
  protected override openSnapshotFile(fileName: string, signal: AbortSignal): Promise<Response> {
    return documentHost.as(ViewerHost).requester.downloadFile(fileName, signal);
  }
}
