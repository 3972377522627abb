// @vitest-environment happy-dom
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { beforeEach, expect, test, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { openEditor } from "../testing/index.ts";
import { p, run } from "../testing/xml.ts";
import { rehearseTyping } from "./rehearseTyping.ts";

service.override(fontRuler, FileRuler);
const fillText = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  fillText.mockClear();
  const context = { fillText, measureText: () => ({ width: 0 }) };
  // Any context member other than the two given reads as a function that does nothing, so drawing
  // code can call it without a real canvas. Only `fillText` is a spy.
  const canvas = new Proxy(context, { get: (target, name) => Reflect.get(target, name) ?? (() => {}) });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(canvas as never);
  // Idle callbacks become 1 ms timers, because the faked clock can then drive the loop that types
  // one letter per callback.
  vi.stubGlobal("requestIdleCallback", (work: () => void) => setTimeout(work, 1));
});

test("the rehearsal paints typed text, and doesn't change the open document", async () => {
  const editor = await openEditor(p(run("text")));
  editor.select("te|xt");
  const { state, text } = editor;
  const rehearsal = rehearseTyping();
  await vi.runAllTimersAsync();
  await rehearsal;
  expect(fillText).toHaveBeenCalled();
  expect([editor.state, editor.text, commandManager.canUndo]).toEqual([state, text, false]);
});

test("the rehearsal ends when the user presses a key", async () => {
  await openEditor(p(run("text")));
  const rehearsal = rehearseTyping();
  // Typing starts after 1000 ms and takes about 1 ms per letter, so at 1010 ms it is still under
  // way, with most of the 116 letters to come. Clearing the spy just before the key press leaves
  // only calls made after it.
  void sleep(1010).then(() => {
    fillText.mockClear();
    dispatchEvent(new Event("keydown"));
  });
  await vi.runAllTimersAsync();
  await rehearsal;
  expect(fillText).not.toHaveBeenCalled();
});
