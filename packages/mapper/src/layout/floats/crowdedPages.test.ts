/*
 * Builds pseudo-random documents from fixed seeds and checks their layout in two ways. First, the
 * words and pictures that were counted while the XML was made must turn up on the pages. Then one
 * text node is changed, and the updated layout must equal one made from scratch for the same
 * document. Words are compared through their digits, pages through their texts and float
 * positions.
 */
import { runToEnd } from "@zorvy/utils";
import { forwardWalker, TextNode } from "@zorvy/zizove";
import { expect, it } from "vitest";
import { floatingPicture, square, topAndBottom } from "../../testing/floatXml.ts";
import { layOut, paragraph, run, section, textOfFlow } from "../../testing/layOut.ts";
import { cell, row, table } from "../../testing/tableXml.ts";
import { DocumentLayout } from "../DocumentLayout.ts";
import type { FlowLayout, PageLayout } from "../PageLayout.ts";

const header = "<w:tblHeader/>";

/** Creates a document with tables, frames and pictures that compete for space. Its words are consecutive numbers. */
function makeDocument(seed: number): { body: string; words: number; pictures: number } {
  let words = 0;
  let pictures = 0;
  // Each call advances `seed`, so the order of the calls decides the document, and the same seed
  // gives the same one. Seed 7919 first becomes 382258049, so `below(12)` is 5 and the body gets
  // six blocks.
  const below = (limit: number) => (seed = (seed * 48_271) % 2_147_483_647) % limit;
  const pick = (...choices: string[]) => choices[below(choices.length)]!;
  const several = (most: number, make: (index: number) => string) =>
    Array.from({ length: 1 + below(most) }, (_, index) => make(index));
  // One run in four may have up to 30 words, the others up to 4.
  const text = () => run(several(below(4) ? 4 : 30, () => `${words++} `).join(""));
  const picture = () => {
    pictures++;
    return floatingPicture({
      x: below(200) - 20,
      y: below(120) - 40,
      yFrom: pick("paragraph", "paragraph", "line", "margin", "page"),
      width: 10 + below(250),
      height: 10 + below(below(5) ? 60 : 300),
      wrap: pick(square(), square("largest"), topAndBottom, "<wp:wrapNone/>"),
    });
  };
  const block = (depth: number): string => {
    // Beyond depth 1 there are only paragraphs, which ends the recursion.
    if (depth > 1 || below(4)) {
      const frame = `<w:framePr w:w="1500" w:y="${below(900)}" w:vAnchor="${pick("text", "page")}"/>`;
      const properties = pick("", "", "", "<w:keepNext/>", "<w:keepLines/>", '<w:spacing w:after="400"/>', frame);
      return paragraph(text() + (below(5) ? "" : picture() + text()), properties);
    }
    const rows = several(5, (index) => {
      const properties = pick("", "", "<w:cantSplit/>", header, `<w:trHeight w:val="${below(3000)}"/>`);
      // A float in a header row would be repeated with the row, and its words would be counted twice.
      const content = () => several(2, () => block(properties === header ? 2 : depth + 1)).join("") + paragraph();
      // The first row has to start the merged cell. A continued cell stays empty and never calls
      // `content`, so no words are counted that the document lacks.
      const first = index && !below(3) ? cell("", "<w:vMerge/>") : cell(content(), '<w:vMerge w:val="restart"/>');
      return row([first, content()], properties);
    });
    const position = `<w:tblpPr w:vertAnchor="${pick("text", "margin")}" w:tblpY="${below(900)}"/>`;
    return table([130 - 40 * depth, 130 - 40 * depth], rows.join(""), pick("", "", position));
  };
  const body = several(12, () => block(0)).join("") + paragraph();
  return { body: body + section(36, 8, pick("", "", '<w:cols w:num="2" w:space="150"/>')), words, pictures };
}

/** Returns the text of a flow, without repeated header rows. */
function wordsOf(flow: FlowLayout | undefined): string[] {
  // Drawings have no content and give no words.
  return (flow?.blocks ?? []).flatMap((block) => {
    if (block.kind === "table") {
      return block.rows.flatMap(({ isRepeated, cells }) =>
        isRepeated ? [] : cells.flatMap(({ content }) => wordsOf(content)),
      );
    }
    return block.lines.flatMap(({ pieces }) => pieces.flatMap((piece) => (piece.kind === "text" ? piece.text : [])));
  });
}

const flowsOf = ({ columns, floats }: PageLayout) => [...columns, ...floats.map(({ content }) => content)];
const describePage = (page: PageLayout) => [flowsOf(page).map(textOfFlow), page.floats.map(({ x, y }) => [x, y])];
/**
 * Sorting makes the order of the flows and the splitting of words into pieces irrelevant, while a
 * lost or doubled word still shows. Words 0 to 11 give "00111123456789".
 */
const digitsOf = (texts: readonly string[]) => [...texts.join("").replaceAll(" ", "")].sort().join("");

it.each(Array.from({ length: 60 }, (_, index) => 7919 * (index + 1)))(
  "the crowded pages of seed %d contain all words, and are the same after an incremental update",
  async (seed) => {
    const { body, words, pictures } = makeDocument(seed);
    const { document, layout, pages } = await layOut(body);
    const written = Array.from({ length: words }, (_, word) => `${word}`);
    expect(digitsOf(pages.flatMap(flowsOf).flatMap(wordsOf))).toBe(digitsOf(written));
    // Floats without content are the pictures.
    const placed = pages.flatMap(({ floats }) => floats.flatMap(({ node, content }) => (content ? [] : node)));
    expect(new Set(placed).size).toBe(pictures);

    // The spaces keep 6 from matching 16, and the one put before the value lets the first word of
    // a node match too.
    const middle = ` ${words >> 1} `;
    const text = forwardWalker(document, (node) => node instanceof TextNode && ` ${node.value}`.includes(middle));
    // The new length varies with the seed: 7919 gives two words, and seven times that gives an
    // empty text.
    (text as TextNode).setValue("changed ".repeat(seed % 7));
    runToEnd(layout.update());
    const fresh = new DocumentLayout(document);
    runToEnd(fresh.update());
    expect(layout.pages.map(describePage)).toEqual(fresh.pages.map(describePage));
  },
);
