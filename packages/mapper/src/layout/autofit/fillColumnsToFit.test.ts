/*
 * Checks how the text of a section is scaled to fit its page, from the font size on each resulting
 * page. `fit` lays out a body, waits for the autofit module that is loaded on demand, and returns
 * the pages of a second update. The returned `update` lets a test edit the document and lay it out
 * again.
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

/** Lays out text on pages for 10 characters per line. Their height is 100 pixels, and that of a line is 15.1 pixels. */
async function fit(body: string, autofit: AutofitOptions) {
  const { document, layout } = await layOut(body + section(10, 5));
  const update = () => {
    runToEnd(layout.update());
    return layout.pages;
  };
  document.sections[0]!.autofit = autofit;
  update();
  // The update above has to come first, because it requests the module. Its own pages can still be
  // unscaled, so only those of the next update are returned.
  await vi.waitUntil(() => layoutExtras.autofit);
  return { document, update, pages: update() };
}

const scaleOf = ({ columns }: PageLayout) => (linesOf(columns[0])[0]!.pieces[0] as TextPiece).formatting.fontSize / 10;

// The scales follow from the page height: 13 lines need 196.3 pixels, and 100 / 196.3 is about
// 0.5; 2 lines need 30.2, which allows 3.3. A word of 14 characters in a line for 10 gives 0.7.
// The number of scales is also the expected number of pages.
test.each<[string, string, AutofitOptions, scales: number[]]>([
  ["shrinks to fit on one page", lines(13), { mode: "shrink" }, [0.5]],
  ["isn't enlarged if it can only shrink", lines(2), { mode: "shrink" }, [1]],
  ["grows", lines(2), { mode: "fit" }, [3.3]],
  ["is enlarged up to its maximum scale", lines(2), { mode: "fit", maxFontScale: 2 }, [2]],
  [
    "continues on the next page if the minimum scale is too large",
    lines(13),
    { mode: "shrink", minFontScale: 0.7 },
    [0.7, 1],
  ],
  ["shrinks for a long word", paragraph("a".repeat(14), single), { mode: "shrink" }, [0.7]],
  ["cuts a word that is too long at the minimum scale", paragraph("a".repeat(30), single), { mode: "shrink" }, [1]],
  ["keeps its size", lines(7), { mode: "resize" }, [1, 1]],
])("text %s", async (_, body, options, scales) => {
  const { pages } = await fit(body, options);
  expect(pages.map(scaleOf)).toEqual(scales.map((scale) => expect.closeTo(scale, 1)));
});

test("the scale adapts to edits in both directions, also applies to the baseline grid, and doesn't affect other sections", async () => {
  const { document, update } = await fit(lines(12) + paragraph("a", single + section(10, 5)) + lines(1), {
    mode: "shrink",
  });
  expect(update().map(scaleOf)).toEqual([expect.closeTo(0.5, 1), 1]);
  const [first] = document.sections;
  // Two lines need only 30.2 pixels, but "shrink" never enlarges, so the scale returns to 1.
  while (first!.childrenCount > 2) first!.firstChild!.removeSelf();
  expect(update().map(scaleOf)).toEqual([1, 1]);

  const grid = await fit(paragraph("a\nb\nc"), { mode: "fit", maxFontScale: 2 });
  const spacing = { lineLayout: { type: "fixed-baseline", baselineStep: 12 } };
  (grid.document.sections[0]!.firstChild as ParagraphNode).styles.ownStyles.update({ pPr: { spacing } });
  // The step of 12 is doubled by the maximum scale. Three such lines need 72 pixels and still fit.
  expect(linesOf(grid.update()[0]!.columns[0])[1]!.height).toBeCloseTo(24);
});

test("a section with a table is still laid out, with a single warning", async () => {
  const error = vi.spyOn(logger, "error").mockReturnValue();
  const { pages } = await fit(table([80], row(["a"])) + lines(9), { mode: "shrink" });
  // The nine paragraphs alone would need 135.9 pixels at full size, so a single page shows that
  // the text was still shrunk.
  expect(pages.map(textOfPage)).toEqual([Array(10).fill("a").join("|")]);
  expect(error.mock.calls).toEqual([["autofit does not support nested TablePage in section", "SectionPage"]]);
});
