import { documentAssets } from "@zorvy/editor-shared";
import type { AssetRecord } from "@zorvy/graphics";
import { gzipJsonBody, type SessionApiClient } from "@zorvy/session-client";
import { VError } from "@zorvy/utils";

/** A copy of the document in its current state in this web page. */
export interface DocumentCopy {
  /** The files of a snapshot by name, as plain JSON. */
  readonly files: Readonly<Record<string, unknown>>;
  /** The pictures that the server may not have. It takes all others from the original. */
  readonly assets: readonly AssetRecord[];
}

/** The pictures that users have added, if this web page has their data. */
export function getAddedPictures(): AssetRecord[] {
  return documentAssets().assets.filter(({ reference, source }) => source && (reference.userId ?? -1) >= 0);
}

/**
 * Uploads a copy of the document in this web page. Returns the token with which it can be downloaded. `resourceType` is
 * the server's name for the kind of document.
 */
export async function uploadRecoveryCopy(
  client: SessionApiClient,
  requestPath: string,
  { files, assets }: DocumentCopy,
  resourceType = "DOCUMENT",
): Promise<string> {
  let uploadToken: string | undefined;
  // Each picture has its own request, because the server may limit the size of requests.
  for (const [index, asset] of [undefined, ...assets].entries()) {
    const form = new FormData();
    const names = asset ? [] : Object.keys(files);
    for (const [number, name] of names.entries()) {
      form.set(`file${number}`, await gzipJsonBody(files[name]), `file${number}.gz`);
    }
    if (asset) form.set("asset0", asset.source!, "asset0.png");
    const data = {
      uploadToken,
      finalRequest: index === assets.length,
      resourceType,
      files: names.map((fileName) => ({ fileName })),
      assets: asset ? [asset.reference] : [],
    };
    form.set("data", JSON.stringify(data));
    uploadToken = (await client.session.uploadSnapshotRecovery(requestPath, form))?.uploadToken;
    if (!uploadToken) throw new VError("The server's answer is empty");
  }
  return uploadToken!;
}
