/*
 * Checks the shapes that overlay layers return for a page, without looking at drawn pixels. Each
 * test opens a small document from XML, changes the selection, comments or display mode where
 * needed, and then compares colours, widths or positions.
 */
import "@zorvy/mapper/testing";
import { deletedColor, insertedColor } from "@zorvy/core";
import type { Box } from "@zorvy/graphics";
import { findPictures, type PlacedPicture } from "@zorvy/mapper";
import { expect, test } from "vitest";
import { commentStore } from "../../comments/CommentStore.ts";
import { addComment, resolveThread } from "../../comments/commentCommands.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { currentPages } from "../../testing/currentPages.ts";
import { openEditor } from "../../testing/index.ts";
import { commented, del, ins, p, revisedMark, revisionElementStart, run, table } from "../../testing/xml.ts";
import { undoRangeUnderlineLayer } from "../../typing/UndoRangeUnderlineLayer.ts";
import { commentHighlightLayer } from "./CommentHighlightLayer.ts";
import { changedCellsOn, revisionMarkupOn } from "./revisionShapes.ts";

test("revisions of paragraph marks and cells are displayed", async () => {
  // A string pattern replaces only its first match, so just the first row is deleted. Its two
  // cells give the two backgrounds expected below, though the cells themselves have no revision.
  const rows = table(["A1", "B1"], ["A2", "B2"]).replace(
    "<w:tr>",
    `<w:tr><w:trPr>${revisionElementStart("del")}/></w:trPr>`,
  );
  await openEditor(p("one", revisedMark("ins")) + rows + p());
  const [page] = currentPages();
  // The bar in the margin is grey here, so this colour can only come from the paragraph sign.
  expect(revisionMarkupOn(page!).some(({ color }) => color === insertedColor)).toBe(true);
  expect(changedCellsOn(page!).map(({ color }) => color.includes(deletedColor))).toEqual([true, true]);
});

test("a comment is highlighted on each page of its text until it is resolved, and as a thin band if its text is empty", async () => {
  const editor = await openEditor(p("one") + p("two", "<w:pageBreakBefore/>") + p("three"));
  editor.select("o[ne¶tw]o");
  addComment(editorSelection.first, "?");
  const { from } = editor.select("th|ree") && editorSelection.first;
  addComment({ from, to: from }, "!");
  editor.select("three|");
  const thinness = () =>
    currentPages().map((page) => commentHighlightLayer.shapesOn(page).map(({ width }) => width === 2));
  // The first page has the band of "ne". The second has that of "tw" and then the thin one, as
  // thin bands are returned after the others. A current comment would add an entry of its own.
  expect(thinness()).toEqual([[false], [false, true]]);
  resolveThread(commentStore.threads[0]!, true);
  expect(thinness()).toEqual([[], [true]]);
});

test("a comment doesn't highlight the pictures in its text", async () => {
  // At 9525 units per pixel, the picture is 20 pixels wide and high.
  const picture = `<w:r><w:drawing><wp:inline><wp:extent cx="190500" cy="190500"/><a:graphic><a:graphicData><pic:pic/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
  const editor = await openEditor(p(run("one") + picture + run("two")));
  editor.select("[one◻two]");
  addComment(editorSelection.first, "?");
  const [page] = currentPages();
  const [{ frame }] = findPictures(page!) as [PlacedPicture];
  // The comparisons are strict, so a band that just touches the picture isn't over it.
  const isOver = ({ x, y, width, height }: Box) =>
    x < frame.x + frame.width && x + width > frame.x && y < frame.y + frame.height && y + height > frame.y;
  const bands = commentHighlightLayer.shapesOn(page!);
  // The second value shows that the highlight goes on behind the picture; without any bands, the
  // first would be false as well.
  expect([bands.some(isOver), bands.some(({ x }) => x > frame.x)]).toEqual([false, true]);
});

test("a comment that ends in an insertion is highlighted only at the original text while that is displayed", async () => {
  const comments = `<w:comments><w:comment w:id="1" w:author="Boris">${p("Look")}</w:comment></w:comments>`;
  const [opening, closing] = commented("|").split("|") as [string, string];
  const widths: number[][] = [];
  // First the comment is around plain text, then it starts before a deletion and ends in the
  // insertion that replaces it. The original text reads "a 240 metres" both times.
  for (const words of [commented(run("240")), del(opening + run("240")) + ins(run("250") + closing)]) {
    const { document } = await openEditor(p(run("a ") + words + run(" metres")), { comments });
    document.revisions.mode = "original";
    widths.push(commentHighlightLayer.shapesOn(currentPages()[0]!).map(({ width }) => width));
  }
  // Comparing whole lists also rules out an additional band for the hidden insertion.
  expect(widths[1]).toEqual(widths[0]);
});

test("text that undo can revert is underlined", async () => {
  (await openEditor(p("one two") + p("three"))).select("[two]");
  // The range is set directly, so the test needs no edit that could be undone.
  undoRangeUnderlineLayer.range = editorSelection.first;
  expect(undoRangeUnderlineLayer.shapesOn(currentPages()[0]!).map(({ kind }) => kind)).toEqual(["dotted"]);
});
