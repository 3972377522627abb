// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { expect, onTestFinished, test } from "vitest";
import { crossWindowDrag } from "./CrossWindowDrag.ts";

// The drop is at 900, 320. A pointer 3 pixels away still counts, one 50 pixels away doesn't, and a
// held button rules out even the exact spot.
test.each([
  ["arrives in the window that then has the pointer there", { screenX: 903, screenY: 320 }, ["word"]],
  ["doesn't arrive if the pointer is elsewhere", { screenX: 950, screenY: 320 }, []],
  ["doesn't arrive while a button is held", { screenX: 900, screenY: 320, buttons: 1 }, []],
])("text that was dropped outside its window %s", async (_, pointer, arrived) => {
  // Plays the other window: a channel object doesn't receive its own messages, but others of the
  // same name do.
  const other = new BroadcastChannel("dragged-content");
  onTestFinished(() => {
    other.close();
    service.destroy();
  });
  const words: unknown[] = [];
  crossWindowDrag.arrived(({ content }) => void words.push(content.plainText));
  // A second listener shows when the message has been delivered. Without this wait, the mouse
  // could move before the drop is known.
  const isHeard = new Promise((resolve) => {
    const listener = new BroadcastChannel("dragged-content");
    listener.onmessage = resolve;
    onTestFinished(() => listener.close());
  });
  other.postMessage({ content: { plainText: "word" }, x: 900, y: 320, time: Date.now() - 10 });
  await isHeard;
  window.dispatchEvent(new MouseEvent("mousemove", pointer));
  expect(words).toEqual(arrived);
});
