/*
 * Builds a small document whose text repeats two kinds of formatting, and checks that the search
 * yields each of them once.
 */
import { runToEnd } from "@zorvy/utils";
import { DocumentNode, ParagraphNode, SectionNode, ZizoveModel } from "@zorvy/zizove";
import { expect, test } from "vitest";
import { findUsedStyles } from "./findUsedStyles.ts";

test("findUsedStyles returns each kind of formatting in a document once", () => {
  const document = new ZizoveModel().run(() => {
    const document = new DocumentNode();
    const section = new SectionNode().appendTo(document);
    const text = (rPr?: object) => ({ _typeName: "TextNode", value: "слово", styles: { ownStyles: { rPr } } });
    const pt = { rFonts: { ascii: "PT Serif" }, i: true };
    // Two paragraphs of three texts make six text nodes, but only two different formats.
    for (let count = 0; count < 2; count++) {
      ParagraphNode.from({ children: [text(pt), text({ b: true }), text(pt)] }).appendTo(section);
    }
    return document;
  });
  // The search is a task that pauses, so it has to be run to its end for the result.
  const formats = Array.from(runToEnd(findUsedStyles(document)), (style) => style.fontString);
  expect(formats.filter((formatting) => formatting.includes("PT Serif"))).toEqual([expect.stringContaining("italic")]);
  expect(new Set(formats).size).toBe(formats.length);
});
