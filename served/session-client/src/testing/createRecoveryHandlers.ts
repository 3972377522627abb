/*
 * Collects an uploaded copy of a document, which may arrive in several requests. The answer
 * contains a token, and further requests with it add to the same files and pictures, while the
 * latest one sets the type and completeness.
 */
import { randomUUID } from "node:crypto";
import type { RouteHandlers } from "./createSessionHandlers.ts";
import { decompressJson } from "./readCompressedUpdate.ts";
import type { SavedDocument, TestSessionServer } from "./TestSessionServer.ts";

/** The handlers of the routes for uploading a copy of a document. */
export function createRecoveryHandlers(server: TestSessionServer): RouteHandlers {
  return {
    uploadSnapshotRecovery: async ({ document, body }) => {
      const form = body as FormData;
      const { uploadToken = randomUUID(), files, assets, ...named } = JSON.parse(form.get("data") as string);
      const { resourceType, finalRequest: isComplete } = named;
      // A new map keeps the added pictures out of the document itself.
      const before = server.copies.get(uploadToken) ?? { files: {}, assets: new Map(document.assets) };
      const copy: SavedDocument = { ...before, resourceType, isComplete };
      for (const [index, { fileName }] of files.entries()) {
        copy.files[fileName] = await decompressJson(form.get(`file${index}`) as Blob);
      }
      for (const [position, { userId, index }] of assets.entries()) {
        // `position` selects the part of the form, whereas `index` belongs to the key of the
        // picture.
        const bytes = form.get(`asset${position}`) as Blob;
        copy.assets.set(userId === undefined ? `${index}` : `${userId}:${index}`, { bytes, status: "SAFE" });
      }
      server.copies.set(uploadToken, copy);
      return { uploadToken };
    },
  };
}
