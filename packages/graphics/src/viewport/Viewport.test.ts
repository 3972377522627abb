// @vitest-environment happy-dom
import { expect, onTestFinished, test } from "vitest";
import { ScrollPane } from "./ScrollPane.ts";
import { Viewport } from "./Viewport.ts";

/** Simulates a pane of 1000 by 500 pixels with content of 800 by 10,000. */
function attach(pane: ScrollPane): HTMLElement {
  const element = document.createElement("div");
  Object.defineProperties(element, { clientWidth: { value: 1000 }, clientHeight: { value: 500 } });
  // Attaching reads the client size at once, so the sizes, which happy-dom doesn't lay out, must
  // be defined before.
  pane.setViewport(element);
  pane.setContentSize({ width: 800, height: 10_000 });
  return element;
}

function start(): Viewport {
  const viewport = new Viewport();
  viewport.runInit();
  onTestFinished(() => viewport.destroy());
  return viewport;
}

// Rounding to two decimals comes before the limits of 0.5 and 2.
test.each([
  [3, 2],
  [0.1, 0.5],
  [1.2345, 1.23],
])("a zoom of %d is limited to %d", (wanted, value) => {
  const viewport = start();
  viewport.setZoom(wanted);
  expect(viewport.zoom.value).toBe(value);
});

test("zooming in several steps before the next frame keeps the content at the top in place", () => {
  const viewport = start();
  const element = attach(viewport.activePane);
  viewport.scrollTo({ x: 100, y: 2000 }, "instant");
  const scrolls: (() => void)[] = [];
  viewport.scrollScheduler = (scroll) => scrolls.push(scroll);
  viewport.zoomIn();
  viewport.zoomIn();
  // Only the first step schedules a scroll, and its anchor of 2000 at zoom 1 is kept, which gives
  // 2000 * 1.2 = 2400. A new anchor at the second step would give 2000 / 1.1 * 1.2, about 2182.
  for (const scroll of scrolls) scroll();
  expect([viewport.zoom.value, viewport.contentFrame.height]).toEqual([1.2, 12_000]);
  expect([element.scrollLeft, element.scrollTop]).toEqual([100, 2400]);
});

test("the wheel zooms only with Ctrl, around the pointer", () => {
  const viewport = start();
  const element = attach(viewport.activePane);
  const turn = (ctrlKey: boolean) =>
    element.dispatchEvent(Object.assign(new Event("wheel"), { ctrlKey, deltaY: -100, x: 500, y: 300 }));
  viewport.scrollTo({ y: 1700 }, "instant");
  turn(false);
  turn(true);
  // The pointer is at 1700 + 300 = 2000 in the content, which moves to 2200 at zoom 1.1, so the
  // pane scrolls to 300 less.
  expect([viewport.zoom.value, element.scrollTop]).toEqual([1.1, 2200 - 300]);
});

test("panes scroll together, each only in the directions that it allows", () => {
  const viewport = start();
  const pane = (disableVerticalScroll: boolean) => new ScrollPane(viewport.zoom, "", { disableVerticalScroll });
  viewport.setPanes([pane(false), pane(false), pane(true)]);
  const elements = viewport.panes.map(attach);
  viewport.scrollTo({ x: 30, y: 120 }, "instant");
  // The panes already hold their new positions, so these events find no change and pass nothing
  // on. Otherwise the distances would add up.
  for (const element of elements) element.dispatchEvent(new Event("scroll"));
  expect(elements.map(({ scrollLeft, scrollTop }) => `${scrollLeft} ${scrollTop}`)).toEqual([
    "30 120",
    "30 120",
    "30 0",
  ]);
});

test("waiting for a scroll ends if it has no effect or is aborted", async () => {
  const viewport = start();
  const element = attach(viewport.activePane);
  expect(await viewport.scrollToAndWait({ y: 0 })).toBe(false);
  const stop = new AbortController();
  const stopped = viewport.scrollToAndWait({ y: 500 }, { signal: stop.signal });
  stop.abort();
  expect(await stopped).toBe(false);
  const arrived = viewport.scrollToAndWait({ y: 900 });
  // The listener is already there, since an async function runs at once up to its first await.
  // Without this event, the wait would last until the limit of 2000 ms.
  element.dispatchEvent(new Event("scrollend"));
  expect(await arrived).toBe(true);
});
