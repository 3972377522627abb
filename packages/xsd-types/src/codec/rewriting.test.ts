/*
 * Sends small XML fragments through the whole chain, from XML to raw to typed elements and back,
 * and expects nothing to change. The fragments combine known fields, unknown elements and
 * alternate content. Two passes are made, so the second has to cope with what the first has
 * written.
 */
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { expect, it } from "vitest";
import "../spreadsheet.ts";
import "../text.ts";
import { get } from "../types/table.ts";
import { dataDeserialize } from "./dataDeserialize.ts";
import { dataSerialize } from "./dataSerialize.ts";

const NAMESPACES = {
  a: "http://schemas.openxmlformats.org/drawingml/2006/main",
  c: "http://schemas.openxmlformats.org/drawingml/2006/chart",
  mc: "http://schemas.openxmlformats.org/markup-compatibility/2006",
  s: "http://schemas.openxmlformats.org/spreadsheetml/2006/main",
  w: "http://schemas.openxmlformats.org/wordprocessingml/2006/main",
  w14: "http://schemas.microsoft.com/office/word/2010/wordml",
  wps: "http://schemas.microsoft.com/office/word/2010/wordprocessingShape",
};

/**
 * No options are passed, so a value that doesn't fit its field is kept as a string instead of
 * throwing.
 */
async function rewrite(xml: string, type: string): Promise<string> {
  const transformer = new OoxmlTransformer();
  const typed = dataSerialize(await transformer.parseXML(xml), get(type));
  return transformer.parseOOJSON(dataDeserialize(typed, get(type)));
}

// The `wps` row relies on that prefix not being among the supported ones: the reader takes the
// fallback with `w:pict`, remembers the wrapper, and the writer puts back the wrapper with both
// branches because the fallback is unchanged.
it.each([
  ["w:CT_RPr", "w:rPr", `<w14:shadow w14:blurRad="50800"/><w:shadow w:val="1"/>`],
  ["w:CT_Settings", "w:settings", `<w:decimalSymbol w:val="R&amp;D"/>`],
  ["w:CT_Settings", "w:settings", `<w:summaryLength w:val="29"/>`],
  ["a:CT_SRgbColor", "a:srgbClr", `<a:alpha val="29000"/>`],
  ["c:CT_ValAx", "c:valAx", `<c:majorUnit val="0.0004"/>`],
  ["s:CT_RElt", "s:r", `<s:t xml:space="preserve">\n R&amp;D</s:t>`],
  [
    "w:CT_R",
    "w:r",
    `<mc:AlternateContent><mc:Choice Requires="wps"><w:drawing><wps:wsp/></w:drawing></mc:Choice>` +
      `<mc:Fallback><w:pict/></mc:Fallback></mc:AlternateContent>`,
  ],
  ["w:CT_R", "w:r", `<x:one xmlns:x="urn:one"/><x:two xmlns:x="urn:two" x:y="1"/>`],
])("rewrites %s twice without loss", async (type, tag, content) => {
  // Declares every prefix on the root element, so the rows can use them without declarations of
  // their own.
  const declared = Object.entries(NAMESPACES).map(([prefix, namespace]) => `xmlns:${prefix}="${namespace}"`);
  const source = `<${tag} ${declared.join(" ")}>${content}</${tag}>`;
  const rewritten = await rewrite(await rewrite(source, type), type);
  const reader = new OoxmlTransformer();
  // Compares parsed trees instead of strings, so differences in XML notation that parse alike
  // don't matter, while names, values and the order of children do.
  expect(await reader.parseXML(rewritten)).toEqual(await reader.parseXML(source));
});
