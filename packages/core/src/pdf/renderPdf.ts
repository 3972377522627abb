import { loadPdfWriter, type PageListener, type PdfOptions } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";

const loadRenderer = () => import("./PdfRenderer.ts");

/**
 * Paints laid-out pages into a PDF file, which waits for their fonts and pictures. Returns nothing when the signal has
 * aborted it.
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

/** Loads what the first PDF would wait for. A failure shows when one is made. */
export async function preloadPdf(): Promise<void> {
  await Promise.allSettled([loadRenderer(), loadPdfWriter()]);
}
