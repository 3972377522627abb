import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { renderPdf } from "@zorvy/core";
import { PackagePartNotFoundError, readPackage } from "@zorvy/core-contracts";
import { fontRuler, setFontKinds } from "@zorvy/graphics";
import { FileRuler, readFontFile } from "@zorvy/graphics/testing";
import { DocumentLayout } from "@zorvy/mapper";
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { service } from "@zorvy/signals";
import { runToEnd, toBase64 } from "@zorvy/utils";
import { type DocumentNode, TextDocumentStructure, ZizoveModel } from "@zorvy/zizove";
import { installFakeCanvas } from "./common/fakeCanvas.ts";
import { findDocuments } from "./common/findDocuments.ts";

/**
 * Lays out every text document of a folder and writes its pages to a PDF: layouts FROM TO [NAME...]. The line breaks
 * are the same as with `pages`, but it only takes seconds and doesn't need the application. Of the pictures, it only
 * includes JPEG and PNG files.
 */
export default async function layOutDocuments([from, to, ...wanted]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- layouts FROM TO [NAME...]");
  mkdirSync(to, { recursive: true });
  service.override(fontRuler, FileRuler);
  installFakeCanvas();
  // Each PDF would otherwise log its start and end.
  console.info = () => {};
  for (const name of findDocuments(from, wanted)) {
    try {
      const document = await open(readFileSync(join(from, name)));
      if (typeof document === "string") {
        console.log(`refused  ${name}: ${document}`);
        continue;
      }
      setFontKinds(document.fontKinds);
      const start = performance.now();
      const layout = new DocumentLayout(document);
      runToEnd(layout.update());
      const time = performance.now() - start;
      writeFileSync(join(to, `${basename(name, ".docx")}.pdf`), await toPdf(layout));
      console.log(`${String(layout.pages.length).padStart(4)} pages in ${time.toFixed(0).padStart(5)} ms  ${name}`);
    } catch (error) {
      console.log(`FAILED   ${name}: ${error instanceof Error ? error.stack : error}`);
    }
  }
}

async function open(bytes: Uint8Array): Promise<DocumentNode | string> {
  const read = await readPackage(bytes, new OoxmlTransformer(), (part) => ({
    t_: "embedded",
    contents: toBase64(part),
  }));
  if (!read.ok) return Object.values(read.error).join(", ");
  try {
    return new ZizoveModel({ reactive: false }).run(() => {
      const structure = new TextDocumentStructure();
      structure.init(read.payload);
      return structure.toDocumentModel();
    });
  } catch (error) {
    if (error instanceof PackagePartNotFoundError) return error.message;
    throw error;
  }
}

async function toPdf({ pages }: DocumentLayout): Promise<Uint8Array> {
  const file = await renderPdf(pages, { readFont: readFontFile });
  return new Uint8Array(await file!.arrayBuffer());
}
