/*
 * Stores pictures in the document under the user's id and an index, and answers uploads with a
 * status and a SHA-256 hash. A new picture starts as `VERIFICATION` until `judge` or a later
 * report from the test settles it, and downloads depend on that status. Both upload routes end in
 * the same function, so they treat repeated uploads alike.
 */
import { createHash } from "node:crypto";
import type { AssetRequest } from "../routes/inputs.ts";
import type { RouteHandlers } from "./createSessionHandlers.ts";
import type { StoredAsset } from "./StoredDocument.ts";
import { TestErrorResponse } from "./TestErrorResponse.ts";
import type { TestRequest } from "./TestRequest.ts";
import type { TestSessionServer } from "./TestSessionServer.ts";

/** The handlers of the routes for pictures, which are stored and checked. */
export function createAssetHandlers(server: TestSessionServer): RouteHandlers {
  const store = async ({ document, user }: TestRequest, index: number, bytes: Blob) => {
    const id = `${user.id}:${index}`;
    const stored = document.assets.get(id);
    if (stored) {
      // Sending the same bytes again returns the current status without another check, while
      // different bytes under a taken index are refused with 409.
      const [answer, other] = await Promise.all([describe(stored), describe({ ...stored, bytes })]);
      if (answer.hash !== other.hash) throw new TestErrorResponse(409);
      return answer;
    }
    const asset: StoredAsset = { bytes, status: "VERIFICATION" };
    // This must precede the report below, which finds the picture by its id and changes this same
    // object, so that the answer already carries the result.
    document.assets.set(id, asset);
    const result = server.judge(bytes);
    if (result) server.reportCheckResult(document, id, result);
    return describe(asset);
  };

  return {
    uploadAsset: (call) => store(call, Number(call.body.get("index")), call.body.get("asset")),
    uploadUrlAsset: async (call) => {
      const response = await fetch(call.body.url).catch(() => undefined);
      if (!response?.ok) throw new TestErrorResponse(400);
      return store(call, call.body.index, await response.blob());
    },
    touchAsset: ({ document, user, values }) => {
      const asset = document.assets.get(`${user.id}:${values.index}`);
      if (!asset) throw new TestErrorResponse(404);
      return describe(asset);
    },
    downloadAsset: ({ document, body }) => {
      const { userId, index } = body as AssetRequest;
      // A picture without a user has the bare index as its key, such as `4` instead of `7:4`.
      const asset = document.assets.get(userId === undefined ? `${index}` : `${userId}:${index}`);
      if (!asset || asset.status === "VERIFICATION") throw new TestErrorResponse(404);
      if (asset.status !== "SAFE") throw new TestErrorResponse(403, { persistentError: true });
      return new Response(asset.bytes);
    },
  };
}

async function describe({ bytes, status }: StoredAsset) {
  const hash = createHash("sha256").update(new Uint8Array(await bytes.arrayBuffer()));
  return { status, hash: hash.digest("hex") };
}
