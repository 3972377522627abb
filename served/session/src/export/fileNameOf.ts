import { documentTitleStore } from "@zorvy/editor-shared";
import type { ExportFormat } from "@zorvy/session-client";

/** Returns the name under which the user saves the document. */
export function fileNameOf(format: ExportFormat): string {
  return documentTitleStore.getFileName(format) ?? `Document.${format === "PDF" ? "pdf" : documentTitleStore.ext}`;
}
