/*
 * Measures how long it takes to resolve the look of every text in a large document, once with
 * nothing resolved and once with all of it resolved before. `build` makes the document inside a
 * `ZizoveModel`, and `readTexts` walks it and reads `renderStyle` of each text. Both benchmarks
 * run the same walk and differ in what `prepare` leaves behind.
 */
import type { Benchmark } from "../../../../../scripts/build/benchmark.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TextStyleClass } from "../documentStyles/styleClasses.ts";
import type { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
// The module that registers all node types must be loaded before snapshots are read.
import "../../index.ts";

/**
 * Texts take these in turn by `index % 4`, so of ten texts the first two formats get three each
 * and the last two get two each.
 */
const runFormats = [
  {},
  { rFonts: { ascii: "PT Serif", hAnsi: "PT Serif", cs: "PT Serif" }, sz: 12, lang: "ru-RU" },
  { rFonts: { ascii: "PT Serif", hAnsi: "PT Serif", cs: "PT Serif" }, sz: 12, b: true, color: { color: "FF0000" } },
  { styleId: "Emphasis", lang: "en-GB" },
];

/** 10,000 paragraphs of ten text nodes each, with the variety of formatting found in typical files. */
function build(): DocumentNode {
  const document = new DocumentNode();
  document.styles.addClass(TextStyleClass.from({ styleId: "Emphasis", ownStyles: { rPr: { i: true } } }));
  const section = new SectionNode().appendTo(document);
  for (let p = 0; p < 10_000; p++) {
    const children = Array.from({ length: 10 }, (_, index) => ({
      _typeName: "TextNode",
      value: "some words of text",
      styles: { ownStyles: { rPr: runFormats[index % runFormats.length] } },
    }));
    // `p % 20` is 0 for paragraphs 0, 20, 40 and so on, so 500 of the 10,000 name the heading
    // style.
    const pPr = { styleId: p % 20 ? undefined : "Heading1", jc: "both" };
    ParagraphNode.from({ styles: { ownStyles: { pPr } }, children }).appendTo(section);
  }
  return document;
}

/** Reads the properties of every text node that layout needs. */
function readTexts(document: DocumentNode): number {
  let width = 0;
  for (
    let paragraph = document.firstChild!.firstChild;
    paragraph?.isLeaf === false;
    paragraph = paragraph.nextSibling
  ) {
    // The end of the children is marked by `tail`, not by `undefined`, so the loop must compare
    // with it.
    for (let node = paragraph.firstChild as TextNode; node !== (paragraph.tail as unknown); ) {
      const { fontString, color, underline, strike, vertAlign, shd, spacing = 0, caps, vanish } = node.renderStyle;
      if (fontString && color && vertAlign && !underline && !strike && !shd && !caps && !vanish) width += spacing;
      node = node.nextSibling as TextNode;
    }
  }
  return width;
}

export default [
  {
    name: "styles: how 100,000 texts look, asked for the first time",
    limit: 200,
    prepare: () => new ZizoveModel().run(build),
    run: (document: DocumentNode) => void readTexts(document),
  },
  {
    name: "styles: the same asked again",
    limit: 60,
    // The extra walk resolves all formatting here, so that `run` measures repeated reads.
    prepare: () => {
      const document = new ZizoveModel().run(build);
      readTexts(document);
      return document;
    },
    run: (document: DocumentNode) => void readTexts(document),
  },
] satisfies Benchmark<any>[];
