/*
 * Feeds one shared strings part through the reader, the packing functions and the writer,
 * comparing the result at each stage. The text parsed at the start and the text expected at the
 * end come from the same template, so only the counts in the root may differ.
 */
import { namespaceByPrefix, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { runToEnd } from "@zorvy/utils";
import { expect, test } from "vitest";
import { CellStore } from "../cells/CellStore.ts";
import { StringList } from "../model/StringList.ts";
import { textOfRichText } from "../model/sharedStrings.ts";
import { packStrings, unpackStrings } from "../packing/packStrings.ts";
import { readSharedStringsXml } from "./readSharedStringsXml.ts";
import { countSharedStrings, writeSharedStringsXml } from "./writeSharedStringsXml.ts";

test("shared strings are plain text unless they have more, and are written with correct counts", () => {
  const content = [
    "<si><t>a &amp; б</t></si>",
    '<si><t xml:space="preserve"> _x000D_\n_x005F_x000D_</t></si>',
    "<si><t/></si>",
    "<si/>",
    '<si><r><t>one</t></r><r><rPr><sz val="9"/><f:glow/></rPr><t xml:space="preserve"> two</t></r></si>',
    '<si><t>東</t><rPh sb="0" eb="1"><t>ひ</t></rPh></si>',
    '<extLst><ext uri="u"/></extLst>',
  ].join("");
  const part = (counts: string) =>
    `<sst xmlns="${namespaceByPrefix.get("s")}" xmlns:f="urn:foreign" ${counts}>${content}</sst>`;
  const transformer = new OoxmlTransformer();
  const { root, items } = readSharedStringsXml(part('count="1000000000"'), transformer);
  // `<si><t/></si>` becomes the plain string "", while `<si/>` has no `t` and becomes a rich
  // string with empty text. This is how both are written back unchanged.
  expect(items.slice(0, 3)).toEqual(["a & б", " \r\n_x000D_", ""]);
  expect(items.slice(3).map(textOfRichText)).toEqual(["", "one two", "東"]);
  // There are six items, so each seventh entry falls back to a unique text ending in a lone
  // surrogate, which packing must preserve.
  const many = Array.from({ length: 9000 }, (_, at) => items.at(at % 7) ?? `${at}\ud800`);
  expect([...runToEnd(unpackStrings(runToEnd(packStrings(StringList.of(many)))))]).toEqual(many);

  const shared = { t: "s", v: { v_: "0" } };
  // The middle cell has the same value but no type, so it is a number and the count is 2.
  const count = countSharedStrings(CellStore.fromRows([{ c: [shared, { v: shared.v }, shared] }]));
  const written = Buffer.concat([...writeSharedStringsXml(root, items, count, transformer)]).toString();
  expect(written).toContain(part('count="2" uniqueCount="6"'));
});
