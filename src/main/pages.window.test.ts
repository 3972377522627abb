/*
 * Opens one document of 600 long paragraphs and checks how its pages are drawn while the window is
 * scrolled and zoomed, and how many of them reach a PDF. The tests share that window and leave
 * their zoom and scroll position to the next one, so their order matters. Most of them poll the
 * page's canvases with `pagesWhen` until an expected state is reached, because drawing follows the
 * input with a delay.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { assert, beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, type DrivenWindow, makeDocument, waitFor } from "./testing/index.ts";

interface ShownPage {
  text: string;
  /** The width of the canvas in its own pixels, and in pixels of the screen. */
  width: number;
  screenWidth: number;
  hasInk: boolean;
}

/**
 * Describes the canvases that exist at this moment, which may be fewer than the pages of the
 * document.
 */
const readPages = `[...document.querySelectorAll("canvas")].map((canvas) => ({
  text: canvas.textContent,
  width: canvas.width,
  screenWidth: Math.round(canvas.getBoundingClientRect().width * devicePixelRatio),
  hasInk: canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height).data.some((value) => value < 128),
}))`;

/** Returns the end of each line on the first page, in percent of the page's width. */
const readLineEnds = `(() => {
  const canvas = document.querySelector("canvas");
  const { data, width, height } = canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height);
  const ends = [];
  for (let y = 0, isInLine = false; y < height; y++) {
    let x = width - 1;
    while (x >= 0 && data[(y * width + x) * 4] > 200) x--;
    if (x >= 0) ends.push(Math.max(isInLine ? ends.pop() : 0, (x / width) * 100));
    isInLine = x >= 0;
  }
  return ends;
})()`;

describe.skipIf(findWindowProblem())("the pages in a window", () => {
  let window: DrivenWindow;
  // Answers the pages of the first reading that fulfils the condition. An empty list never does,
  // so the conditions may rely on a first page.
  const pagesWhen = (what: string, holds: (pages: ShownPage[]) => boolean) =>
    waitFor(what, async () => {
      const pages = await window.evaluate<ShownPage[]>(readPages);
      return pages.length > 0 && holds(pages) && pages;
    });

  beforeAll(async () => {
    const application = await DrivenApplication.start();
    const path = join(application.folder, "договор.docx");
    const clauses = Array.from({ length: 600 }, (_, index) => `Пункт ${index + 1}. ${"Стороны согласны. ".repeat(9)}`);
    writeFileSync(path, makeDocument(clauses));
    const opened = await application.open(path);
    assert(opened.ok);
    window = opened.payload;
    // The number of pages and their positions are only final after the layout.
    await waitFor("the layout", () => window.evaluate(`performance.getEntriesByName("document-laid-out").length`));
  });

  test("are transparent until they are near the visible part", async () => {
    const shown = (opacities: string) =>
      waitFor(`the opacities ${opacities}`, async () => {
        // A canvas without an opacity of its own has an empty string there and counts as 1. The
        // text "0" isn't empty, so it stays.
        const canvases = `[...document.querySelectorAll(".zrv-page canvas")]`;
        return (await window.evaluate(`${canvases}.map(({ style }) => style.opacity || 1).join()`)) === opacities;
      });
    // The second page already has its canvas, but it is still transparent.
    await shown("1,0");
    // Scrolls until the second page reaches into the visible part by one pixel. If its top is at
    // 1200 and the pane ends at 800, that takes 401 pixels.
    await window.evaluate(`{
      const article = document.querySelector("article");
      const { top } = document.querySelectorAll(".zrv-page")[1].getBoundingClientRect();
      article.scrollTop = top - article.getBoundingClientRect().bottom + 1;
    }`);
    await shown("1,1,0");
    // The next test expects the first canvas to belong to the first page.
    await window.evaluate(`document.querySelector("article").scrollTop = 0`);
  });

  test("are sharp at every zoom, and contain the same text", async () => {
    const [before] = await pagesWhen("the first page", ([first]) => first!.text.startsWith("Пункт 1."));
    for (let step = 0; step < 3; step++) await window.press("Mod+Equal");
    const [after] = await pagesWhen("the zoom", ([first]) => first!.width > before!.width * 1.29);
    // The two widths are compared crosswise: the canvas must have exactly one pixel of its own for
    // each pixel of the screen.
    expect(after).toEqual({ text: before!.text, width: after!.screenWidth, screenWidth: after!.width, hasInk: true });
  });

  test("are all exported to a PDF", async () => {
    const application = await DrivenApplication.start();
    const path = join(application.folder, "договор.pdf");
    expect(await application.exportPdf(window, path)).toMatchObject({ ok: true });
    // The line break after the type excludes the page tree, whose type is "Pages". Latin-1 turns
    // each byte into one character, so the binary parts do no harm.
    const count = readFileSync(path, "latin1").match(/\/Type \/Page\n/g)!.length;
    expect(await window.evaluate(`document.querySelector("footer span").textContent`)).toMatch(` из ${count}`);
  });

  test("have the same line breaks at the smallest and the largest zoom", async () => {
    const lineEndsAfter = async (key: string, isReached: (width: number) => boolean) => {
      // Fifteen steps lead to the end of the zoom range from wherever the earlier tests left it.
      // The check of the width confirms the arrival.
      for (let step = 0; step < 15; step++) await window.press(`Mod+${key}`);
      await pagesWhen("the zoom", ([first]) => isReached(first!.width) && first!.text.startsWith("Пункт 1."));
      return window.evaluate<number[]>(readLineEnds);
    };
    const small = await lineEndsAfter("Minus", (width) => width < 420);
    const large = await lineEndsAfter("Equal", (width) => width > 1580);
    // Guards against two empty or nearly empty lists, which would also be equal.
    expect(small.length).toBeGreaterThan(20);
    // A precision of -0.3 allows a difference of 10 to the power of 0.3, divided by 2, so about 1
    // percent of the page's width. A word that moved to another line would shift its end further
    // than rounding does.
    expect(large).toEqual(small.map((end) => expect.closeTo(end, -0.3)));
  });

  test("have canvases only near the visible part", async () => {
    // The browser limits this to the largest possible position, which is the end of the document.
    await window.evaluate(`document.querySelector("article").scrollTop = 1e9`);
    const pages = await pagesWhen("the last page", (pages) => pages.at(-1)!.text.includes("Пункт 600."));
    // The footer below gives a two-digit number of pages, so most of them must have no canvas
    // here.
    expect(pages.length).toBeLessThanOrEqual(4);
    expect(await window.evaluate(`document.querySelector("footer").textContent`)).toMatch(/^Страница \d\d из \d\d/);
  });
});
