import { renderPdf } from "@zorvy/core";
import type { PageListener } from "@zorvy/graphics";
import { documentView } from "./DocumentView.ts";

/** Makes a PDF file of the document's pages, or nothing when the signal has aborted that. */
export async function renderDocument(
  title: string,
  signal?: AbortSignal,
  onPage?: PageListener,
): Promise<Blob | undefined> {
  await documentView.whenLaidOut();
  // The layout may have asked for fonts, and runs again when they have come.
  await document.fonts.ready;
  await documentView.whenLaidOut();
  return renderPdf(documentView.layout.pages, { title }, signal, onPage);
}
