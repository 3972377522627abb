import { DocumentKind } from "@zorvy/constants";
import { documentHost, documentTitleStore } from "@zorvy/editor-shared";

/** How a file is called that the tools make of the page's document; one of its own kind unless told otherwise. */
export function documentName(extension = documentHost.kind === DocumentKind.DOC ? ".docx" : ".xlsx"): string {
  return `${documentTitleStore.title || "Document"}${extension}`;
}
