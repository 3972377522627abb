/*
 * Builds Word files in memory by joining WordprocessingML strings and zipping them. Each maker
 * composes the content of a body, with `run` wrapping its text, and hands it to `packBody`, which
 * adds the package parts that lead a reader to it. The long report draws its words from a
 * generator with a fixed seed, so equal calls give equal text, and the reviewed report marks up
 * runs of that same text. Nothing escapes the text on its way, so callers must pass characters
 * that are valid inside XML.
 */
import { strToU8, zipSync } from "fflate";

/**
 * `makeReviewedDocument` depends on this number. A chapter has 31 paragraphs of three sentences,
 * so 65 chapters call `markUp` 6,045 times, but 64 would call it only 5,952 times, too few for its
 * 6,000 marked runs.
 */
const LONG_CHAPTERS = 65;

/** Returns the smallest possible file with these paragraphs. */
export function makeDocument(paragraphs: readonly string[]): Uint8Array {
  return packBody(paragraphs.map((text) => `<w:p>${run(text)}</w:p>`).join(""));
}

/**
 * Returns a report with four pages per chapter, which are 260 pages by default. It contains headings, justified
 * paragraphs with varying words, and tables.
 */
export function makeLongDocument(chapters = LONG_CHAPTERS): Uint8Array {
  return packBody(makeLongBody(chapters));
}

/** Returns the long report with 5,000 revisions by two authors and 1,000 comments. */
export function makeReviewedDocument(): Uint8Array {
  const comments: string[] = [];
  let count = 0;
  const body = makeLongBody(LONG_CHAPTERS, (words) => {
    const id = count++;
    const by = `w:id="${id}" w:author="${id % 4 < 2 ? "Анна" : "Борис"}" w:date="2026-05-01T10:00:00Z"`;
    if (id >= 6000) return words;
    // Of every six runs, the first four become insertions or deletions, the fifth a change of
    // formatting and the sixth a comment. 6,000 runs thus give 4,000 + 1,000 revisions and 1,000
    // comments.
    if (id % 6 === 5) {
      comments.push(`<w:comment ${by}><w:p>${run(`Замечание ${id}`)}</w:p></w:comment>`);
      const end = `<w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r>`;
      return `<w:commentRangeStart w:id="${id}"/>${words}${end}`;
    }
    // This needs a run with properties, as `sentence` passes it. Without a closing `w:rPr` the run
    // would come back unmarked.
    if (id % 6 === 4) return words.replace("</w:rPr>", `<w:rPrChange ${by}><w:rPr/></w:rPrChange></w:rPr>`);
    // Deleted text has to be in `w:delText`. The pattern renames both the opening and the closing
    // tag.
    return id % 2 ? `<w:del ${by}>${words.replace(/w:t\b/g, "w:delText")}</w:del>` : `<w:ins ${by}>${words}</w:ins>`;
  });
  // `comments` is filled while the body is built, so it can only be joined afterwards.
  return packBody(body, { comments: comments.join("") });
}

/** `markUp` can wrap the last run of each sentence. */
function makeLongBody(chapters: number, markUp = (words: string) => words): string {
  const syllables = "до го вор сто ро на ус лу ги пла те жи ра бо та ис пол ни тель за каз чик срок".split(" ");
  let seed = 1;
  // The product stays below 2^53, so it is exact. The first call turns the seed 1 into 48,271, and
  // `random(4)` returns 3. Each call advances the seed, so adding or reordering calls changes all
  // later words.
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
  const word = () => Array.from({ length: 1 + random(4) }, () => syllables[random(syllables.length)]).join("");
  const words = (count: number) => `${Array.from({ length: count }, word).join(" ")} `;
  const times = (count: number, make: () => string) => Array.from({ length: count }, make).join("");

  const heading = () => `<w:p><w:pPr><w:keepNext/></w:pPr>${run(words(4), '<w:b/><w:sz w:val="32"/>')}</w:p>`;
  const sentence = () => run(words(8 + random(12))) + markUp(run(words(2), random(2) ? "<w:b/>" : "<w:i/>"));
  const paragraph = () =>
    `<w:p><w:pPr><w:spacing w:after="120"/><w:jc w:val="both"/></w:pPr>${times(3, sentence)}</w:p>`;
  const row = () => `<w:tr>${times(4, () => `<w:tc><w:p>${run(words(3))}</w:p></w:tc>`)}</w:tr>`;
  const table = () => `<w:tbl><w:tblGrid>${'<w:gridCol w:w="2200"/>'.repeat(4)}</w:tblGrid>${times(8, row)}</w:tbl>`;
  return times(chapters, () => heading() + times(30, paragraph) + table() + paragraph());
}

/**
 * Returns a document with a table. Its cells are 150 by 40 pixels large and contain "A1", "B1" and so on. It starts 100
 * pixels from the corner of its page.
 */
export function makeTableDocument(rows: number, columns: number): Uint8Array {
  const letters = [..."ABCD".slice(0, columns)];
  const cellsOf = (row: number) => letters.map((letter) => `<w:tc><w:p>${run(letter + row)}</w:p></w:tc>`).join("");
  // At 96 pixels per inch, a pixel is 15 twentieths of a point: 600 is 40 pixels, 2250 is 150 and
  // 1500 is 100.
  const height = '<w:trPr><w:trHeight w:val="600"/></w:trPr>';
  const children = Array.from({ length: rows }, (_, index) => `<w:tr>${height}${cellsOf(index + 1)}</w:tr>`).join("");
  const edges = ["top", "left", "bottom", "right"].map((side) => `<w:${side} w:w="0" w:type="dxa"/>`).join("");
  const grid = `<w:tblPr><w:tblCellMar>${edges}</w:tblCellMar></w:tblPr><w:tblGrid>${'<w:gridCol w:w="2250"/>'.repeat(columns)}</w:tblGrid>`;
  const margins = '<w:pgMar w:top="1500" w:left="1500" w:right="900" w:bottom="2400"/>';
  // The section properties must be the last element of the body.
  return packBody(`<w:tbl>${grid}${children}</w:tbl><w:p/><w:sectPr>${margins}</w:sectPr>`);
}

function run(text: string, properties = ""): string {
  return `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}<w:t xml:space="preserve">${text}</w:t></w:r>`;
}

/** Returns a file with this body, and with other parts by their kinds: `{ footnotes: "<w:footnote …" }`. */
export function packBody(body: string, others: Readonly<Record<string, string>> = {}): Uint8Array {
  const kinds = Object.keys(others);
  const override = (name: string, type = name) =>
    `<Override PartName="/word/${name}.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.${type}+xml"/>`;
  // The kind is also the relationship's ID, so a body can refer to its header as "header".
  const relationship = (type: string, target = `${type}.xml`) =>
    `<Relationship Id="${type}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" Target="${target}"/>`;
  const relationships = (list: string[]) =>
    `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${list.join("")}</Relationships>`;
  const part = (tag: string, content: string) =>
    `<w:${tag} xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">${content}</w:${tag}>`;
  const parts: Record<string, string> = {
    "[Content_Types].xml": `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">${override("document", "document.main")}${kinds.map((kind) => override(kind)).join("")}</Types>`,
    "_rels/.rels": relationships([relationship("officeDocument", "word/document.xml")]),
    "word/document.xml": part("document", `<w:body>${body}</w:body>`),
  };
  if (kinds.length) parts["word/_rels/document.xml.rels"] = relationships(kinds.map((kind) => relationship(kind)));
  // The root element is named after the kind, except that a header's is `hdr`.
  for (const kind of kinds) parts[`word/${kind}.xml`] = part(kind === "header" ? "hdr" : kind, others[kind]!);
  return zipSync(Object.fromEntries(Object.entries(parts).map(([path, text]) => [path, strToU8(text)])));
}
