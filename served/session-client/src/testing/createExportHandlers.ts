/*
 * Runs exports in the background and tracks them by id. The export route returns the id at once;
 * the page then polls or waits for the push message, exchanges the id for a token and downloads
 * the file with it. Nothing is removed from the two maps, so a token can be used repeatedly.
 */
import { randomUUID } from "node:crypto";
import type { ExportFormat } from "../routes/inputs.ts";
import type { RouteHandlers } from "./createSessionHandlers.ts";
import { TestErrorResponse } from "./TestErrorResponse.ts";
import type { TestSessionServer } from "./TestSessionServer.ts";

/** The handlers of the routes for exports, which are created with a delay and downloaded with a token. */
export function createExportHandlers(server: TestSessionServer): RouteHandlers {
  // `undefined` means that the export is still running, so polling needs `has` to tell it from an
  // unknown id.
  const exports = new Map<string, Blob | "FAILED" | undefined>();
  const tokens = new Map<string, Blob>();
  return {
    export: ({ document, query }) => {
      const exportId = randomUUID();
      exports.set(exportId, undefined);
      // A failure is only recorded, not pushed, so a page learns of it by polling.
      void server.makeExport(document, query.format as ExportFormat).then(
        (file) => {
          exports.set(exportId, file);
          server.notify(document, "WORKER", { type: "exportReady", exportId });
        },
        () => exports.set(exportId, "FAILED"),
      );
      return { exportId };
    },
    pollExport: ({ body: { exportId } }) => {
      if (!exports.has(exportId)) throw new TestErrorResponse(404);
      const file = exports.get(exportId);
      return { status: file === "FAILED" ? file : file ? "READY" : "IN_PROGRESS" };
    },
    downloadExportToken: ({ body: { exportId } }) => {
      const file = exports.get(exportId);
      if (!(file instanceof Blob)) throw new TestErrorResponse(404);
      const token = randomUUID();
      tokens.set(token, file);
      return { token };
    },
    directDownloadExport: ({ values }) => {
      const file = tokens.get(values.token!);
      if (!file) throw new TestErrorResponse(404);
      return new Response(file);
    },
  };
}
