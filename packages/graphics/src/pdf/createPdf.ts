import type { PdfFile, PdfOptions } from "./PdfFile.ts";

/** Hears which page of how many is being drawn. */
export type PageListener = (page: number, total: number) => void;

/** Loads what writes PDF files, unless it is there. */
export function loadPdfWriter() {
  return import("./PdfFile.ts");
}

/** Begins a PDF. */
export async function createPdf(options?: PdfOptions): Promise<PdfFile> {
  const { PdfFile } = await loadPdfWriter();
  return new PdfFile(options);
}
