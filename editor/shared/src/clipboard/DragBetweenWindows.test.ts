// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { expect, onTestFinished, test } from "vitest";
import { dragBetweenWindows } from "./DragBetweenWindows.ts";

// The drop is at (900, 320). A pointer at x 903 is 3 pixels away, below the limit of 5, while 950
// is 50 away. A held button is rejected before the distance counts.
test.each([
  ["arrive in the window that then has the pointer there", { screenX: 903, screenY: 320 }, ["word"]],
  ["don't where the pointer comes to another place", { screenX: 950, screenY: 320 }, []],
  ["don't while a button is held", { screenX: 900, screenY: 320, buttons: 1 }, []],
])("words that were let go outside their window %s", async (_, pointer, arrived) => {
  const other = new BroadcastChannel("dragged-content");
  onTestFinished(() => {
    other.close();
    service.destroy();
  });
  const words: unknown[] = [];
  dragBetweenWindows.arrived(({ content }) => void words.push(content.plainText));
  const isHeard = new Promise((resolve) => {
    const listener = new BroadcastChannel("dragged-content");
    listener.onmessage = resolve;
    onTestFinished(() => listener.close());
  });
  // Dated 10 ms back so that the mouse event is later than the drop; a negative wait would be
  // ignored.
  other.postMessage({ content: { plainText: "word" }, x: 900, y: 320, time: Date.now() - 10 });
  // Without this wait, the expectation would run before the message is delivered, and the two
  // empty cases would pass regardless.
  await isHeard;
  window.dispatchEvent(new MouseEvent("mousemove", pointer));
  expect(words).toEqual(arrived);
});
