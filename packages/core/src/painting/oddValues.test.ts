/*
 * Puts extreme numbers into small documents and checks that they neither make the pages too costly
 * to paint nor get changed by a save. A document is laid out with one value at a time and painted
 * on a context that draws nothing and counts the calls. The same body is then opened and saved,
 * and the original attribute is looked up in the result.
 */
import type { DrawingContext } from "@zorvy/graphics";
import { layOut, paragraph, run, section } from "@zorvy/mapper/testing";
import { openAndSave } from "@zorvy/zizove/testing";
import { expect, test } from "vitest";
import { paintPage } from "./paintPage.ts";

const cell = (properties = "") => `<w:tc><w:tcPr>${properties}</w:tcPr>${paragraph("some words")}</w:tc>`;
/**
 * The grid declares a single column, so a second cell or a wider span goes beyond it.
 */
const table = (rows: string, properties = "", width = "1500") =>
  `<w:tbl><w:tblPr>${properties}</w:tblPr><w:tblGrid><w:gridCol w:w="${width}"/></w:tblGrid>${rows}</w:tbl><w:p/>`;
const row = (cells: string, properties = "") => `<w:tr><w:trPr>${properties}</w:trPr>${cells}</w:tr>`;
const merged = (merge: string) => cell(`<w:gridSpan w:val="2"/><w:vMerge w:val="${merge}"/>`);
const wave = `<w:u w:val="wave"/>`;
const page = section(40, 20);

/** In each of these documents, `N` is replaced by an unusual number. */
const documents = {
  "a font size": paragraph(run("a", `<w:sz w:val="N"/>`)) + page,
  "the columns of a cell": table(row(cell(`<w:gridSpan w:val="N"/>`))) + page,
  "the columns before a row":
    table(["restart", "continue"].map((merge) => row(merged(merge), `<w:gridBefore w:val="N"/>`)).join("")) + page,
  "the space between cells": table(row(cell() + cell()), `<w:tblCellSpacing w:w="N" w:type="dxa"/>`) + page,
  "the width of a table with waves":
    table(
      row(cell()),
      `<w:tblBorders><w:top w:val="wave" w:sz="4"/></w:tblBorders><w:tblLayout w:type="fixed"/>`,
      "N",
    ) + page,
  "the spacing of underlined letters": paragraph(run("ab", `<w:spacing w:val="N"/>${wave}`)) + page,
  "the place of a tab with dots":
    paragraph(run("a\tb", wave), `<w:tabs><w:tab w:val="left" w:leader="dot" w:pos="N"/></w:tabs>`) + page,
  "the size of a page": `${paragraph("a\tb", `<w:tabs><w:tab w:val="right" w:leader="dot" w:pos="2147483647"/></w:tabs>`)}
    <w:sectPr><w:pgSz w:w="N" w:h="9000"/></w:sectPr>`,
  "the number of columns": paragraph("a") + section(40, 20, `<w:cols w:num="N"/>`),
};

test.each(Object.entries(documents))(
  "an unusual value of %s is displayed with little work and saved unchanged",
  async (_, xml) => {
    // The values cover negative numbers, zero, a tiny fraction, a large length and the largest
    // signed 32-bit integer.
    for (const value of ["-99999", "-1", "0", "0.0001", "500000", "2147483647"]) {
      const body = xml.replaceAll(`"N"`, `"${value}"`);
      const { pages } = await layOut(body);
      let work = 0;
      const count = (text: unknown) => {
        work += typeof text === "string" ? text.length : 1;
        // Throwing from inside the painting code also ends a loop that would otherwise run on for
        // billions of steps.
        if (work > 100_000) throw new Error(`Too much is painted for ${value}`);
      };
      // Names other than pixelSize read as the counter until painting code assigns them, so a
      // method call adds 1, or the length of its first argument if that is a string. A long row of
      // dots in one call thus costs as much as many short calls.
      const context = new Proxy({ pixelSize: 1 }, { get: (known, name) => Reflect.get(known, name) ?? count });
      for (const page of pages) paintPage(context as DrawingContext, page);
      expect(pages.length, value).toBeLessThan(4);
      // Lengths are saved as whole numbers.
      if (value === "0.0001") continue;
      const saved = await openAndSave(body);
      // Takes the first attribute with the placeholder from the template, such as w:sz="N", and
      // expects it with the number filled in.
      expect(saved.body).toContain(/w:\w+="N"/.exec(xml)![0].replace("N", value));
    }
  },
);
