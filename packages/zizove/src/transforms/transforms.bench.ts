/*
 * Measures how long it takes to import a large generated text document and to capture it for a
 * save, with and without elements kept from an earlier capture. Each benchmark builds its input in
 * `prepare` and passes it to `run`. The captures need a model, a package structure and a document
 * that belong together, which `openInPage` creates from one snapshot.
 */
import { type PackageSnapshot, packageSnapshot } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { readChunk } from "../chunk/readChunk.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import { importWithoutReactivity, openPackage } from "../testing/openAndSave.ts";
import { ElementCache } from "./contexts/ElementCache.ts";
import type { TextDocumentStructure } from "./TextDocumentStructure.ts";

const office = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument";
const mainType = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";

/** 10,000 paragraphs of five runs each, with typical formatting. */
function buildParagraphs(): OOJSON[] {
  // Runs with an odd index are bold. Of the five in a paragraph these are the second and the
  // fourth, so neighbours differ in formatting.
  const run = (text: string, index: number): OOJSON => ({
    t_: "w:r",
    "w:rsidR": "00A77B3E",
    c_: [
      {
        t_: "w:rPr",
        c_: [
          { t_: "w:rFonts", "w:ascii": "Times New Roman", "w:hAnsi": "Times New Roman" },
          ...(index % 2 ? [{ t_: "w:b" }] : []),
          { t_: "w:sz", "w:val": "24" },
          { t_: "w:szCs", "w:val": "24" },
          { t_: "w:lang", "w:val": "ru-RU" },
        ],
      },
      { t_: "w:t", "xml:space": "preserve", v_: text },
    ],
  });
  // The index becomes an id of eight hexadecimal digits, for example 255 becomes "000000ff", so no
  // two paragraphs share one.
  const paragraph = (_: unknown, index: number): OOJSON => ({
    t_: "w:p",
    "w:rsidR": "00A77B3E",
    "w14:paraId": index.toString(16).padStart(8, "0"),
    c_: [
      {
        t_: "w:pPr",
        c_: [
          { t_: "w:pStyle", "w:val": "BodyText" },
          { t_: "w:spacing", "w:after": "120", "w:line": "276", "w:lineRule": "auto" },
          { t_: "w:jc", "w:val": "both" },
        ],
      },
      ...["Some words ", "of a text ", "that is ", "not very ", "long."].map(run),
    ],
  });
  // 10,000 paragraphs with five runs each give the 50,000 runs in the names of the benchmarks.
  return Array.from({ length: 10_000 }, paragraph);
}

/** Creates the package of a text document with these elements as its body. */
export function buildPackage(blocks: OOJSON[]): PackageSnapshot {
  // The override, the relationship target and the key of the last entry have to name the same
  // part, or the main part isn't found.
  return packageSnapshot([
    [
      "[Content_Types].xml",
      { t_: "ct:Types", c_: [{ t_: "ct:Override", PartName: "/document.xml", ContentType: mainType }] },
    ],
    [
      "_rels/.rels",
      { t_: "rel:Relationships", c_: [{ t_: "rel:Relationship", Id: "r1", Type: office, Target: "document.xml" }] },
    ],
    ["document.xml", { t_: "w:document", c_: [{ t_: "w:body", c_: blocks }] }],
  ]);
}

interface Opened {
  model: ZizoveModel;
  structure: TextDocumentStructure;
  document: DocumentNode;
}

/** Opens the document as the renderer does. */
function openInPage(): Opened {
  const snapshot = buildPackage(buildParagraphs());
  // The round trip through JSON leaves plain data that shares no objects with the imported
  // document.
  const chunk = JSON.parse(JSON.stringify(importWithoutReactivity(snapshot)));
  const model = new ZizoveModel();
  // The structure comes from the same snapshot as the chunk, so the document is captured into the
  // package it was read from.
  return model.run(() => ({ model, structure: openPackage(snapshot), document: readChunk(chunk) as DocumentNode }));
}

export default [
  {
    name: "documents: import 50,000 runs",
    limit: 3000,
    prepare: () => buildPackage(buildParagraphs()),
    run: importWithoutReactivity,
  },
  {
    name: "documents: capture 50,000 runs for a save",
    limit: 1000,
    prepare: openInPage,
    run: ({ model, structure, document }: Opened) =>
      model.run(() => structure.updateFromDocumentModel(document).deserialize()),
  },
  {
    name: "documents: capture 50,000 runs again after one has changed",
    limit: 150,
    prepare() {
      const opened = openInPage();
      const kept = new ElementCache();
      opened.model.run(() => {
        // This first capture fills the cache that the measured one receives. It has to precede the
        // change, or the cache would already hold the new words.
        opened.structure.updateFromDocumentModel(opened.document, { elementCache: kept });
        // Takes the first text of the first paragraph, so one run of 50,000 differs from what was
        // captured.
        const [text] = opened.document.sections[0]!.firstChild!.stableChildren as Iterable<TextNode>;
        text!.setValue("Other words ");
      });
      return { ...opened, kept };
    },
    // Its limit is 150, against 1000 for a capture without a kept cache.
    run: ({ model, structure, document, kept }: Opened & { kept: ElementCache }) =>
      model.run(() => structure.updateFromDocumentModel(document, { elementCache: kept }).deserialize()),
  },
] satisfies Benchmark<any>[];
