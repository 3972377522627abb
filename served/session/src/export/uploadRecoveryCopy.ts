import { pageAssets } from "@zorvy/editor-shared";
import type { AssetRecord } from "@zorvy/graphics";
import { gzipJsonBody, type SessionApiClient } from "@zorvy/session-client";
import { VError } from "@zorvy/utils";

/** A document as it is in this page. */
export interface DocumentCopy {
  /** The files of its snapshot by their names, as plain JSON. */
  readonly files: Readonly<Record<string, unknown>>;
  /** The pictures that only this page may have. The server finds the others in the original. */
  readonly assets: readonly AssetRecord[];
}

/** The pictures that users have added, as far as this page has them. */
export function addedPictures(): AssetRecord[] {
  return pageAssets().assets.filter(({ reference, source }) => source && (reference.userId ?? -1) >= 0);
}

/**
 * Hands a document to the server as it is in this page, and returns the token with which it can be fetched.
 * `resourceType` is the server's own word for its kind.
 */
export async function uploadRecoveryCopy(
  client: SessionApiClient,
  requestPath: string,
  { files, assets }: DocumentCopy,
  resourceType = "DOCUMENT",
): Promise<string> {
  let uploadToken: string | undefined;
  // Each picture goes by itself, or a server could find the request too large.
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
