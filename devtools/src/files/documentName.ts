import { DocumentKind } from "@zorvy/constants";
import { documentHost, documentTitleStore } from "@zorvy/editor-shared";

/** Returns the document's title with an extension, by default that of the document's own kind. */
export function documentName(extension = documentHost.kind === DocumentKind.DOC ? ".docx" : ".xlsx"): string {
  return `${documentTitleStore.title || "Document"}${extension}`;
}
