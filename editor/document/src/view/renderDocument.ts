import { renderPdf } from "@zorvy/core";
import type { PageListener } from "@zorvy/graphics";
import { layoutExtras } from "@zorvy/mapper";
import { documentView } from "./DocumentView.ts";

/** Creates a PDF file of the document. Returns `undefined` if `signal` has aborted that. */
export async function renderDocument(
  title: string,
  signal?: AbortSignal,
  onPage?: PageListener,
): Promise<Blob | undefined> {
  await documentView.whenLaidOut();
  // The layout may have requested fonts and modules, and runs again after they were loaded.
  await Promise.all([document.fonts.ready, layoutExtras.whenLoaded()]);
  await documentView.whenLaidOut();
  return renderPdf(documentView.layout.pages, { title }, signal, onPage);
}
