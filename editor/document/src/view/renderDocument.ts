import { renderPdf } from "@zorvy/core";
import type { PageListener } from "@zorvy/graphics";
import { layoutExtras } from "@zorvy/mapper";
import { documentView } from "./DocumentView.ts";

/** Makes a PDF file of the document's pages, or nothing when the signal has aborted that. */
export async function renderDocument(
  title: string,
  signal?: AbortSignal,
  onPage?: PageListener,
): Promise<Blob | undefined> {
  await documentView.whenLaidOut();
  // The layout may have asked for fonts and for parts of its own, and runs again when they have come.
  await Promise.all([document.fonts.ready, layoutExtras.whenLoaded()]);
  await documentView.whenLaidOut();
  return renderPdf(documentView.layout.pages, { title }, signal, onPage);
}
