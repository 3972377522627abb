/*
 * Measures how long the layout of long documents takes as a whole, in its longest step, and after
 * an edit until the edited page is ready. The documents are put together as XML from numbered
 * clauses or table rows. The number in a bold text or a cell is how an edit finds its place, so
 * each document must contain the one for half of `CLAUSES`. Each document gets the same four
 * benchmarks.
 */
import { runToEnd } from "@zorvy/utils";
import { forwardWalker, type ModelTreeNode, ParagraphNode, TextNode } from "@zorvy/zizove";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { projectCursor } from "../projection/projectCursor.ts";
import { layOut, paragraph, run } from "../testing/layOut.ts";
import { cell, row, table } from "../testing/tableXml.ts";
import { DocumentLayout } from "./DocumentLayout.ts";

const sentence = "Поставщик обязуется передать товар, а покупатель — принять и оплатить его в 10-дневный срок. ";
const repeat = (count: number, make: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => make(index)).join("");
/**
 * One to three sentences by turns, then the bold marker and one more sentence. Clause 4 has two
 * sentences before "Пункт 4. ". The marker is a run of its own, so its text node can be found by
 * its exact value.
 */
const clause = (index: number) =>
  run(sentence.repeat(1 + (index % 3))) + run(`Пункт ${index}. `, "<w:b/>") + run(sentence);

const sides = ["top", "left", "bottom", "right", "insideH", "insideV"];
const grid = `<w:tblBorders>${sides.map((side) => `<w:${side} w:val="single" w:sz="4"/>`).join("")}</w:tblBorders>`;
const shortTable = table(
  [187, 187, 187],
  repeat(6, (index) => row([`${index}`, sentence, "1 250,00"])),
);
/**
 * Refers to the list with id 1 in `parts`, so each clause with these properties gets a number that
 * depends on the clauses before it.
 */
const numbered = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:jc w:val="both"/>';
const ending = '<w:sectPr><w:footerReference w:type="default" r:id="footer"/></w:sectPr>';

const parts = {
  styles:
    '<w:styles><w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="24"/></w:rPr></w:rPrDefault></w:docDefaults></w:styles>',
  footer: `<w:ftr>${paragraph(`<w:fldSimple w:instr="PAGE"/>${run(" из ")}<w:fldSimple w:instr="NUMPAGES"/>`)}</w:ftr>`,
  numbering: `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/>
    <w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
};

const CLAUSES = 2400;

/** Typical for contracts: a merged cell for each twelve rows, and rows that repeat the margins of the table. */
const item = (index: number) => {
  // Indexes start at -1104, which is divisible by 12, so the first row starts a merged cell and
  // the eleven after it continue that.
  const group = index % 12 ? cell("", "<w:vMerge/>") : cell("Раздел", '<w:vMerge w:val="restart"/>');
  const cells = [`Пункт ${index}. `, sentence.slice(Math.abs(index) % 60), "шт.", "1 250,00", group];
  // Only the first match is replaced, which puts the exceptions at the start of the row.
  return row(cells).replace(
    "<w:tr>",
    '<w:tr><w:tblPrEx><w:tblCellMar><w:top w:w="0" w:type="dxa"/></w:tblCellMar></w:tblPrEx>',
  );
};
/**
 * The header row is followed by items -1104 to 3895. That puts item 1200, which is edited, at
 * position 2304 of the 5,000, near the middle.
 */
const longTable = table(
  [100, 320, 50, 60, 90],
  row(["№", "Товар"], "<w:tblHeader/>") + repeat(5000, (index) => item(index - 1104)),
  grid,
);

/** Long documents. Each has the clause that is edited in its middle. */
const bodies = {
  "260 pages": repeat(CLAUSES, (index) => paragraph(clause(index), numbered) + (index % 50 ? "" : shortTable)) + ending,
  "one paragraph of 260 pages": paragraph(repeat(3200, clause)) + ending,
  "a table of 5,000 rows": longTable + paragraph() + ending,
  "one cell of 90 pages": table([620], row([repeat(1000, (index) => paragraph(clause(900 + index)))])) + ending,
};

/** Returns the duration of the longest step of an update, and the total duration until `isDone` returns true. */
function timeSteps(layout: DocumentLayout, isDone = () => false): { longest: number; total: number } {
  const start = performance.now();
  let longest = 0;
  let last = start;
  // The generator works between its pauses, so the time from one pause to the next is the length
  // of a step. `isDone` is asked only at a pause, hence the total includes the whole step in which
  // the goal was reached.
  for (const _pause of layout.update()) {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    if (isDone()) break;
  }
  return { longest, total: performance.now() - start };
}

export default Object.entries(bodies).flatMap(([name, body]): Benchmark[] => {
  type Opened = Awaited<ReturnType<typeof layOut>>;
  // All pages of a changed paragraph are laid out again, although its previous lines are reused.
  const editLimit = name.includes("paragraph") ? 100 : 50;
  const prepare = () => layOut(body, parts);
  /** Edits the middle of the document, and measures the time until its page is laid out. */
  const timeEdit = ({ document, layout, pages }: Opened, edit: (text: TextNode) => unknown) => {
    // The value has to match entirely, with the space at its end. For 2,400 clauses this is "Пункт
    // 1200. ".
    const isMiddle = (node: ModelTreeNode) => node instanceof TextNode && node.value === `Пункт ${CLAUSES / 2}. `;
    const text = forwardWalker(document, isMiddle) as TextNode;
    // The page is looked up before the edit, while the pages still fit the document. Afterwards
    // its index tells how far the update has to get.
    const index = pages.indexOf(projectCursor(pages, { node: text, index: 0 })!.page);
    edit(text);
    return timeSteps(layout, () => layout.isLayoutReadyThrough(index)).total;
  };
  return [
    {
      name: `layout: ${name}, whole`,
      limit: 5000,
      rounds: 3,
      prepare,
      // Makes a new layout, so that nothing of the one from the preparation is reused. The edits
      // below continue with that one instead.
      run: ({ document }: Opened) => runToEnd(new DocumentLayout(document).update()),
    },
    {
      name: `layout: ${name}, the longest step`,
      limit: 50,
      rounds: 3,
      prepare,
      run: ({ document }: Opened) => timeSteps(new DocumentLayout(document)).longest,
    },
    {
      name: `layout: ${name}, from a keystroke in the middle to its page`,
      limit: editLimit,
      prepare,
      // The marker no longer matches after this, so an opened document serves for one such edit
      // only.
      run: (opened: Opened) => timeEdit(opened, (text) => text.setValue(`${text.value}а`)),
    },
    {
      name: `layout: ${name}, from a new paragraph in the middle to its page`,
      limit: editLimit,
      prepare,
      run: (opened: Opened) => timeEdit(opened, ({ parent }) => new ParagraphNode().appendToTarget(parent!)),
    },
  ];
});
