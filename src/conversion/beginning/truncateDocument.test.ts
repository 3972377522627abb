/*
 * Compares whole documents with the shortened ones expected from them. Small helpers build the
 * XML, sized so that the limit on characters or on lines is reached at a known element.
 */
import { expect, test } from "vitest";
import { truncateDocument } from "./truncateDocument.ts";

const element = (name: string) => (content: string) => `<w:${name}>${content}</w:${name}>`;
const [p, row, table, section] = [element("p"), element("tr"), element("tbl"), element("sectPr")];
const body = (content: string) => `<?xml version="1.0"?><w:document a='>'><w:body>${content}</w:body></w:document>`;
const tagged = (content: string) => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
/**
 * A note holds two texts, 4,200 characters, so the second note passes the limit.
 */
const notes = (count: number) => element("footnotes")(element("footnote")(text + text).repeat(count));

/**
 * Each paragraph counts 2,100 characters: three give 6,300, and the fourth passes 7,000. The word
 * `sectPr` in the text must not be taken for a tag.
 */
const text = p(`<w:r><w:t>${"sectPr ".repeat(300)}</w:t><w:t/></w:r>`);
/**
 * Paragraphs in a cell don't count as lines; only the row does.
 */
const cells = row(`<w:tc><w:p/><w:p/></w:tc>`);
const last = section("<w:last/>");
/**
 * The inner `sectPr` closes first, so the properties must be read up to the outer end tag.
 */
const changed = section(`<w:first/><w:sectPrChange>${section("<w:old/>")}</w:sectPrChange>`);
const ending = (properties: string) => p(`<w:pPr>${properties}</w:pPr>`);

test.each([
  ["a short text is complete", body(text + last), body(text + last)],
  ["text is cut by its length", body(text.repeat(9) + last), body(text.repeat(4) + last)],
  ["empty paragraphs are cut by their number", body("<w:p/>".repeat(500)), body("<w:p/>".repeat(80))],
  ["a table is cut between its rows", body(table(cells.repeat(500)) + last), body(table(cells.repeat(80)) + last)],
  ["open tags are closed", body(tagged(text.repeat(9)) + last), body(tagged(text.repeat(4)) + last)],
  [
    "the text ends with the current properties of its section",
    body(ending("<w:sectPr/>") + text.repeat(9) + ending(changed) + last),
    body(ending("<w:sectPr/>") + text.repeat(4) + changed),
  ],
  ["notes are cut between two of them", notes(9), notes(2)],
])("%s", (_, whole, cut) => {
  expect(truncateDocument(whole)).toBe(cut);
});
