import { loadPdfWriter, type PageListener, type PdfOptions } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";

const loadRenderer = () => import("./PdfRenderer.ts");

/**
 * Paints laid-out pages into a PDF file, after their fonts and pictures have loaded. Returns `undefined` if the signal
 * aborted the rendering.
 */
export async function renderPdf(
  pages: readonly PageLayout[],
  options: PdfOptions,
  signal?: AbortSignal,
  onPage?: PageListener,
): Promise<Blob | undefined> {
  const { pdfRenderer } = await loadRenderer();
  return pdfRenderer.toBlob(pages, options, signal, onPage);
}

/** Loads the modules for PDF files in advance. An error is reported only when a file is created. */
export async function preloadPdf(): Promise<void> {
  await Promise.allSettled([loadRenderer(), loadPdfWriter()]);
}
