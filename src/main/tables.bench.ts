import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, type DrivenWindow } from "./testing/index.ts";
import { makeTableDocument } from "./testing/makeDocument.ts";

/** From the next click until the frame after the one in which the text of a page changes. */
const timeClick = `void (window.measured = new Promise((resolve) => addEventListener("click", ({ timeStamp }) => {
  const texts = () => [...document.querySelectorAll("canvas")].map((canvas) => canvas.textContent).join();
  const before = texts();
  const look = () => (texts() === before ? requestAnimationFrame(look) : resolve(performance.now() - timeStamp));
  requestAnimationFrame(look);
}, { once: true, capture: true })))`;

/** The longest frame between the next pointer press and its release. */
const timeDrag = `void (window.measured = new Promise((resolve) => addEventListener("pointerdown", () => {
  let [last, longest] = [performance.now(), 0];
  const look = (now) => {
    [last, longest] = [now, Math.max(longest, now - last)];
    requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
  addEventListener("pointerup", () => resolve(longest), { once: true, capture: true });
}, { once: true, capture: true })))`;

let opened: Promise<DrivenWindow> | undefined;

/** Opens a window that shows the middle of a long table. */
async function open(): Promise<DrivenWindow> {
  const application = await DrivenApplication.start();
  const window = await application.openFile("table.docx", makeTableDocument(5_000, 4));
  await window.resize(1400, 900);
  await window.press("Mod+Digit0");
  await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
  await window.evaluate(`document.querySelector("article").scrollTop = 1e5`);
  return window;
}

/** Moves the pointer over a visible row, at this distance from the left edge of the table. */
async function hoverInTable(offset: number) {
  const window = await (opened ??= open());
  const page = await window.waitFor<{ x: number; y: number }>(
    `[...document.querySelectorAll("canvas")].map((canvas) => canvas.getBoundingClientRect().toJSON())
      .find(({ y, bottom }) => y < 400 && bottom > 600)`,
  );
  const point = { x: page.x + 100 + offset, y: Math.max(page.y + 150, 400) };
  await window.hover(point);
  return { window, point };
}

export default [
  {
    name: "a table of 5,000 rows in a window: an inserted row shows",
    limit: 200,
    async run() {
      const { window } = await hoverInTable(50);
      await window.evaluate(timeClick);
      await window.click('[data-handle="insert"][data-type="row"]');
      return window.evaluate("measured");
    },
  },
  {
    name: "a table of 5,000 rows in a window: the longest frame while a border is dragged",
    limit: 50,
    async run() {
      const { window, point } = await hoverInTable(150);
      await window.find('[data-handle="border"]');
      await window.evaluate(timeDrag);
      await window.drag(point, { ...point, x: point.x + 90 }, { beforeRelease: () => window.press("Escape") });
      return window.evaluate("measured");
    },
  },
] satisfies Benchmark[];
