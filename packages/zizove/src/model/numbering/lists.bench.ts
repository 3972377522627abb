/*
 * Measures how long list labels take to calculate in a long document, first from nothing and then
 * again after small edits. Each benchmark prepares a document with a single list, and its run
 * reads the labels of one page in the middle of it. The cases with edits work on a document whose
 * labels were already read once, and average ten rounds of editing and reading.
 */
import type { Benchmark } from "../../../../../scripts/build/benchmark.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { AbstractNumbering } from "./AbstractNumbering.ts";
import { Numbering } from "./Numbering.ts";

const item = (value: string) => {
  const styles = { ownStyles: { pPr: { numPr: { numId: 1, ilvl: 0 } } } };
  return ParagraphNode.new({ styles }).append(TextNode.new({ value }));
};

/** 10,000 numbered paragraphs. */
function build(): DocumentNode {
  const document = new DocumentNode();
  const lvlCollection = { 0: { ilvl: 0, lvlText: { val: "%1." }, numFmt: { val: "decimal" } } };
  document.numbering.addAbstractNumbering(AbstractNumbering.new({ abstractNumId: 0, lvlCollection }));
  document.numbering.addNumbering(Numbering.new({ numId: 1, abstractNumId: 0 }));
  const section = new SectionNode();
  for (let i = 0; i < 10_000; i++) section.append(item("text"));
  return document.append(section);
}

/** Returns the labels on a page with fifty paragraphs in the middle of the list. */
function visibleLabels(document: DocumentNode): string {
  const labels: string[] = [];
  // The first slice covers "5001." to "5050.", so these labels depend on thousands of preceding
  // paragraphs.
  for (const paragraph of document.paragraphs.paragraphsOf(document.numbering.getNumById(1)!).slice(5000, 5050)) {
    labels.push(paragraph.numberingNode!.value);
  }
  return labels.join(" ");
}

function prepared(): DocumentNode {
  const document = build();
  // Numbers the list before the run, so that the edits are measured without the cost of the first
  // calculation.
  visibleLabels(document);
  return document;
}

/** Returns the average time for calculating the visible labels after each of ten edits. */
function measure(document: DocumentNode, edit: (round: number) => void): number {
  const start = performance.now();
  for (let round = 0; round < 10; round++) {
    edit(round);
    visibleLabels(document);
  }
  return (performance.now() - start) / 10;
}

export default [
  { name: "lists: number 10,000 paragraphs", limit: 500, prepare: build, run: visibleLabels },
  {
    name: "lists: visible labels after one of 10,000 numbered paragraphs is inserted",
    limit: 50,
    prepare: prepared,
    // Each new paragraph goes to the start of the section, which shifts the number of every later
    // one.
    run: (document: DocumentNode) => measure(document, () => document.firstChild!.prepend(item("new"))),
  },
  {
    name: "lists: visible labels after a letter is typed",
    limit: 20,
    prepare: prepared,
    run: (document: DocumentNode) => {
      const text = document.firstChild!.firstChild!.firstChild as TextNode;
      // The round makes each text differ from the last, while the numbering stays the same.
      return measure(document, (round) => text.setValue(`text ${round}`));
    },
  },
] satisfies Benchmark<any>[];
