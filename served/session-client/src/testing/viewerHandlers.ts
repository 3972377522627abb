/*
 * Answers the viewer's routes from the files and assets of the test document, and reports each
 * conversion as ready at once.
 */
import type { RouteHandlers } from "./createSessionHandlers.ts";
import { TestErrorResponse } from "./TestErrorResponse.ts";

/** The handlers of the routes for the viewer. */
export const viewerHandlers: RouteHandlers = {
  pollStatusPost: () => ({ status: { transformator: "READY", source: "READY", print: "READY" } }),
  downloadFile: ({ document, query }) => {
    const content = document.files[String(query.fileName)];
    // Compares with undefined, so that a file whose content is null, 0 or an empty string is still
    // served.
    if (content === undefined) throw new TestErrorResponse(404);
    return Response.json(content);
  },
  downloadFileGet: ({ document, query }) => {
    const asset = document.assets.get(String(query.assetIndex));
    if (!asset) throw new TestErrorResponse(404);
    return new Response(asset.bytes);
  },
};
