import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { paintPage } from "@zorvy/core";
import { PackagePartNotFoundError, readPackage } from "@zorvy/core-contracts";
import { createPdf, DocumentLayout, fontRuler } from "@zorvy/mapper";
import { FileRuler, readFontFile } from "@zorvy/mapper/testing";
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { service } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import { type DocumentNode, TextDocumentStructure, ZizoveModel } from "@zorvy/zizove";
import { installFakeCanvas } from "./fakeCanvas.ts";

/** Lays out every text document of a folder and writes its pages as a PDF: pages FROM TO [NAME...]. */
export default async function pages([from, to, ...wanted]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- pages FROM TO [NAME...]");
  mkdirSync(to, { recursive: true });
  service.override(fontRuler, FileRuler);
  installFakeCanvas();
  for (const name of readdirSync(from)) {
    if (!/\.docx$/i.test(name) || (wanted.length && !wanted.some((word) => name.includes(word)))) continue;
    try {
      const document = await open(readFileSync(join(from, name)));
      if (typeof document === "string") {
        console.log(`refused  ${name}: ${document}`);
        continue;
      }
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
    contents: Buffer.from(part).toString("base64"),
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
  const pdf = await createPdf({ readFont: readFontFile });
  for (const page of pages) await pdf.addPage(page.width, page.height, (context) => paintPage(context, page));
  return pdf.finish();
}
