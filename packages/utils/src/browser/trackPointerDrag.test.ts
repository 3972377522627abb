// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type Drag, trackPointerDrag } from "./trackPointerDrag.ts";

/**
 * Frame callbacks wait here until a test runs them with timestamps of its choice, so scrolling
 * speed doesn't depend on real time.
 */
let frames: FrameRequestCallback[];
beforeEach(() => {
  frames = [];
  vi.stubGlobal("requestAnimationFrame", (run: FrameRequestCallback) => frames.push(run));
});
afterEach(() => {
  // The tests share one window. Blur cancels a drag that is still tracked, so its listeners can't
  // react to the events of the next test.
  window.dispatchEvent(new Event("blur"));
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Returns false if a handler called `preventDefault`, which works only because the event is
 * cancelable. `buttons` is 1 by default, as moves without the main button are ignored.
 */
const send = (type: string, clientX: number, buttons = 1) =>
  window.dispatchEvent(new MouseEvent(type, { clientX, clientY: 100, buttons, cancelable: true }));

/**
 * Presses at (100, 100) and returns a log that grows as callbacks run. An entry without a number
 * means that the callback got no event.
 */
function begin(drag: Partial<Drag> = {}): string[] {
  const calls: string[] = [];
  const log = (name: string) => (event?: MouseEvent) => calls.push(event ? `${name} ${event.clientX}` : name);
  const press = new MouseEvent("mousedown", { clientX: 100, clientY: 100, buttons: 1 });
  trackPointerDrag(press, {
    move: log("move"),
    click: log("click"),
    drop: log("drop"),
    cancel: log("cancel"),
    ...drag,
  });
  return calls;
}

// The threshold is 5 pixels: 102 and 98 stay below it, while 105 reaches it and starts a drag. The
// release follows the pointer once more, hence the second "move 101".
it.each([
  ["a trembling hand clicks", {}, [102, 100, 102, 98, 101], ["click 101"]],
  ["a drag that returns to the press is cancelled", {}, [105, 101], ["move 105", "move 101", "move 101", "cancel"]],
  [
    "a selection that returns to the press is kept",
    { isSelecting: true },
    [105, 101],
    ["move 105", "move 101", "move 101", "drop 101"],
  ],
])("%s", (_, drag, way, expected) => {
  const calls = begin(drag);
  for (const x of way) send("mousemove", x);
  send("mouseup", way.at(-1)!, 0);
  expect(calls).toEqual(expected);
});

// Both interruptions abort the listeners, so the move to 120 and the release leave no entry.
it.each([
  ["Escape", () => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }))],
  ["the right button", () => expect(send("contextmenu", 110, 3)).toBe(false)],
])("%s ends a drag, and its release does nothing", (_, interrupt) => {
  const calls = begin();
  send("mousemove", 110);
  interrupt();
  send("mousemove", 120);
  send("mouseup", 120, 0);
  expect(calls).toEqual(["move 110", "cancel"]);
});

// The release at 250 cancels twice: first as a last move outside the target, then with the event
// as the end of the drag.
it("content that is released outside its target isn't dropped", () => {
  const target = document.createElement("div");
  vi.spyOn(document, "elementFromPoint").mockImplementation((x) => (x < 200 ? target : document.body));
  const calls = begin({ target });
  for (const x of [150, 250, 160, 250]) send("mousemove", x);
  send("mouseup", 250, 0);
  expect(calls).toEqual(["move 150", "cancel", "move 160", "cancel", "cancel", "cancel 250"]);
});

it.each([60, 144])("a drag beyond the edge scrolls at the same speed on a screen with %s frames per second", (rate) => {
  let scrolled = 0;
  const scroller = {
    distanceOutside: ({ clientX }: MouseEvent) => ({ x: Math.max(clientX - 200, 0), y: 0 }),
    scrollBy: ({ x }: { x: number }) => void (scrolled += x),
  };
  begin({ scroller });
  send("mousemove", 215);
  for (let frame = 0; frame <= rate; frame++) frames.pop()!((frame * 1000) / rate);
  expect(Math.round(scrolled / 10)).toBe(29);
});

// The release is at distance 0, but after scrolling the same position no longer means the same
// content.
it("a drag that returns to the press after scrolling is dropped", () => {
  const calls = begin();
  send("mousemove", 110);
  window.dispatchEvent(new Event("scroll"));
  send("mouseup", 100, 0);
  expect(calls.at(-1)).toBe("drop 100");
});
