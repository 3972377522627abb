/*
 * Checks the scale that autofit picks for a section, by laying out small documents and reading the
 * font size of the first piece on each page. A helper switches autofit on, waits until it is
 * available and lays the document out again. The update function that it returns lets a test edit
 * the document and look at the new pages.
 */
import { logger } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import type { AutofitOptions, ParagraphNode } from "@zorvy/zizove";
import { expect, test, vi } from "vitest";
import { layOut, linesOf, paragraph, section, textOfPage } from "../../testing/layOut.ts";
import { row, table } from "../../testing/tableXml.ts";
import { layoutExtras } from "../LayoutExtras.ts";
import type { PageLayout, TextPiece } from "../PageLayout.ts";

const single = '<w:spacing w:line="240" w:lineRule="auto"/>';
const lines = (count: number) => paragraph("a", single).repeat(count);

/** Lays out on pages that have room for 10 characters in a line, and for 100 pixels of lines that are 15.1 high. */
async function fit(body: string, autofit: AutofitOptions) {
  const { document, layout } = await layOut(body + section(10, 5));
  const update = () => {
    runToEnd(layout.update());
    return layout.pages;
  };
  document.sections[0]!.autofit = autofit;
  update();
  // Autofit may not be there yet during the first update, so the returned pages come from another
  // one after the wait.
  await vi.waitUntil(() => layoutExtras.autofit);
  return { document, update, pages: update() };
}

const scaleOf = ({ columns }: PageLayout) => (linesOf(columns[0])[0]!.pieces[0] as TextPiece).look.fontSize / 10;

// 13 lines need 196.3 pixels, which gives 100 / 196.3 ≈ 0.51; two lines can grow to 100 / 30.2 ≈
// 3.3. At a least scale of 0.7, 13 lines still overflow, and the rest goes to a second page at its
// normal size. A word of 14 characters needs 10 / 14 ≈ 0.71, but one of 30 would need 0.33, below
// the default limit of 0.5 for words, so it isn't shrunk at all.
test.each<[string, string, AutofitOptions, scales: number[]]>([
  ["shrinks to one page", lines(13), { mode: "shrink" }, [0.5]],
  ["doesn't grow where it only may shrink", lines(2), { mode: "shrink" }, [1]],
  ["grows", lines(2), { mode: "fit" }, [3.3]],
  ["grows up to its limit", lines(2), { mode: "fit", maxFontScale: 2 }, [2]],
  ["goes on where the least is too large", lines(13), { mode: "shrink", minFontScale: 0.7 }, [0.7, 1]],
  ["shrinks for a long word", paragraph("a".repeat(14), single), { mode: "shrink" }, [0.7]],
  ["cuts a word that is too long anyway", paragraph("a".repeat(30), single), { mode: "shrink" }, [1]],
  ["keeps its size", lines(7), { mode: "resize" }, [1, 1]],
])("text %s", async (_, body, options, scales) => {
  const { pages } = await fit(body, options);
  expect(pages.map(scaleOf)).toEqual(scales.map((scale) => expect.closeTo(scale, 1)));
});

test("the scale follows edits both ways, takes the baseline grid along, and leaves other sections alone", async () => {
  const { document, update } = await fit(lines(12) + paragraph("a", single + section(10, 5)) + lines(1), {
    mode: "shrink",
  });
  expect(update().map(scaleOf)).toEqual([expect.closeTo(0.5, 1), 1]);
  const [first] = document.sections;
  // Removes from the front, because the last paragraph holds the section break.
  while (first!.childrenCount > 2) first!.firstChild!.removeSelf();
  expect(update().map(scaleOf)).toEqual([1, 1]);

  const grid = await fit(paragraph("a\nb\nc"), { mode: "fit", maxFontScale: 2 });
  const spacing = { lineLayout: { type: "fixed-baseline", baselineStep: 12 } };
  (grid.document.sections[0]!.firstChild as ParagraphNode).styles.ownStyles.update({ pPr: { spacing } });
  // The step of 12 is doubled at the upper limit of 2, where three lines take 72 of the 100
  // pixels.
  expect(linesOf(grid.update()[0]!.columns[0])[1]!.height).toBeCloseTo(24);
});

test("a table is laid out all the same, with one complaint", async () => {
  const error = vi.spyOn(logger, "error").mockReturnValue();
  const { pages } = await fit(table([80], row(["a"])) + lines(9), { mode: "shrink" });
  expect(pages.map(textOfPage)).toEqual([Array(10).fill("a").join("|")]);
  // One entry, although the document is updated more than once with the same options object.
  expect(error.mock.calls).toEqual([["autofit does not support nested TablePage in section", "SectionPage"]]);
});
