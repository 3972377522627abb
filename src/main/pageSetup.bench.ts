/*
 * Measures how long a document of 260 pages takes to show narrower margins at the place where the
 * user is. The preparation scrolls there, sets the caret and opens the menu, so that the timed
 * part holds only the choice and the wait for the new picture. Both parts judge the margin by the
 * leftmost dark pixel of a strip of the visible page.
 */
import { assert } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, DrivenDocument, makeLongDocument } from "./testing/index.ts";

/**
 * The horizontal position of the text in a strip across the page in the middle of the window, in pixels of its canvas.
 */
const textEdge = `(() => {
  const middle = innerHeight / 2;
  const canvas = [...document.querySelectorAll(".zrv-page > canvas:first-of-type")]
    .find((canvas) => canvas.getBoundingClientRect().bottom > middle);
  if (!canvas?.width) return 0;
  const { data } = canvas.getContext("2d").getImageData(0, 150, 400, 200);
  let edge = 400;
  for (let at = 0; at < data.length; at += 4) if (data[at] < 128 && data[at + 3]) edge = Math.min(edge, (at / 4) % 400);
  return edge;
})()`;

/** `share` is the scroll position as a fraction of all pages. */
function newMargins(place: string, share: number): Benchmark<DrivenDocument> {
  return {
    name: `page setup of 260 pages: new margins, until they show ${place}`,
    limit: 1_500,
    rounds: 3,
    async prepare() {
      const application = await DrivenApplication.start();
      const window = await DrivenDocument.of(await application.openFile("margins.docx", makeLongDocument()));
      // Takes 1,070 pixels for a page, so a share of 0.5 scrolls by 139,100 pixels.
      await window.wheel(".zrv-page", { y: share * 260 * 1_070 });
      await window.text();
      await window.click({ x: 500, y: 400 });
      const { pageIndex } = await window.selection();
      // The click has put the caret on a visible page. For a share of 0.5, its index must lie
      // between 110 and 150, both excluded.
      assert(Math.abs(pageIndex - share * 260) < 20, `The window shows page ${pageIndex + 1}`);
      await window.choose("page", "pageMargins");
      await window.find('[data-action="pageMargins.narrow"]');
      // The wide margin must be visible first, or the wait in the timed part could end on an old
      // state.
      await window.waitFor(`${textEdge} > 80`);
      return window;
    },
    async run(window) {
      const start = performance.now();
      await window.choose("pageMargins.narrow");
      // An edge of 0 means that the page has no canvas yet, so it doesn't count as a narrow
      // margin.
      await window.waitFor(`(edge => edge > 0 && edge < 60)(${textEdge})`);
      // Taken before the window closes, so that closing isn't measured.
      const time = performance.now() - start;
      await window.close();
      return time;
    },
  };
}

export default [newMargins("on the first page", 0), newMargins("in the middle", 0.5)];
