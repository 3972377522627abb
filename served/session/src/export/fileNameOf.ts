import { documentTitleStore } from "@zorvy/editor-shared";
import type { ExportFormat } from "@zorvy/session-client";

/** What the user's own file of the document is called. */
export function fileNameOf(format: ExportFormat): string {
  return documentTitleStore.getFileName(format) ?? `Document.${format === "PDF" ? "pdf" : documentTitleStore.ext}`;
}
