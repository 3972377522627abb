import type { PdfFile, PdfOptions } from "./PdfFile.ts";

/** Called for each page that is drawn, with the total number of pages. */
export type PageListener = (page: number, total: number) => void;

/** Loads the module that writes PDF files. */
export function loadPdfWriter() {
  return import("./PdfFile.ts");
}

/** Creates an empty PDF. */
export async function createPdf(options?: PdfOptions): Promise<PdfFile> {
  const { PdfFile } = await loadPdfWriter();
  return new PdfFile(options);
}
