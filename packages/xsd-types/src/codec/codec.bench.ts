/*
 * Measures two costs of the codec: splitting the schema tables into declarations, and taking a
 * large text document from XML to typed elements and back to XML. The document is generated, with
 * a distinct number in the bookmarks and text of each paragraph.
 */
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import "../spreadsheet.ts";
import "../text.ts";
import { type Declaration, splitTable, tables } from "../types/declarations.ts";
import { get } from "../types/table.ts";
import { dataDeserialize } from "./dataDeserialize.ts";
import { dataSerialize } from "./dataSerialize.ts";

/** Returns a document with this number of paragraphs, each with some formatting and two runs. */
function documentXml(paragraphs: number): string {
  const body = Array.from(
    { length: paragraphs },
    (_, index) =>
      `<w:p w:rsidR="00A77B3E" w:rsidRDefault="00A77B3E"><w:pPr><w:pStyle w:val="Normal"/>` +
      `<w:spacing w:before="120" w:after="240" w:line="276" w:lineRule="auto"/><w:jc w:val="both"/></w:pPr>` +
      `<w:bookmarkStart w:id="${index}" w:name="_Ref${index}"/><w:r><w:rPr><w:rFonts w:ascii="Arial" w:hAnsi="Arial"/>` +
      `<w:b/><w:sz w:val="21"/></w:rPr><w:t xml:space="preserve">Число ${index} и ещё немного текста </w:t></w:r>` +
      `<w:r><w:rPr><w:i/></w:rPr><w:t>за ним</w:t></w:r><w:bookmarkEnd w:id="${index}"/></w:p>`,
  ).join("");
  const namespace = "http://schemas.openxmlformats.org/wordprocessingml/2006/main";
  return `<w:document xmlns:w="${namespace}"><w:body>${body}<w:sectPr/></w:body></w:document>`;
}

export default [
  {
    name: "schema tables, found line by line",
    limit: 10,
    run() {
      // A new map for each run makes `splitTable` fill it from the start again.
      const declarations = new Map<string, Declaration>();
      for (const table of tables) splitTable(table, declarations);
    },
  },
  {
    name: "document.xml of 5 MB read, typed, untyped and written",
    limit: 1000,
    // A paragraph has about 470 characters, or 500 bytes in UTF-8 because Cyrillic letters take
    // two bytes each; 10,100 of them make 5 MB.
    prepare: () => documentXml(10_100),
    async run(xml: string) {
      const transformer = new OoxmlTransformer();
      // The result of reading is the input of writing, so one run covers both directions.
      const document = dataSerialize(await transformer.parseXML(xml), get("w:CT_Document"));
      transformer.parseOOJSON(dataDeserialize(document, get("w:CT_Document")));
    },
  },
] satisfies Benchmark[];
