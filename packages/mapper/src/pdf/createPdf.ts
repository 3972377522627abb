import type { PdfFile, PdfOptions } from "./PdfFile.ts";

/** Begins a PDF. What writes it is loaded at the first one. */
export async function createPdf(options?: PdfOptions): Promise<PdfFile> {
  const { PdfFile } = await import("./PdfFile.ts");
  return new PdfFile(options);
}
