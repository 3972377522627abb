// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { actionTable } from "../actions/ActionTable.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { frameStore } from "./FrameStore.ts";
import { HeldInput } from "./HeldInput.ts";
import { runBeforeInput } from "./openDialog.ts";

afterEach(() => {
  service.destroy();
  document.body.replaceChildren();
});

test("input from before the editor was loaded is applied in order, and at once if it needs no document", async () => {
  document.body.innerHTML = `<textarea class="zrv-held-input"></textarea><input id="document">`;
  // Recording starts as a side effect of this import, so it must come before the first key.
  await import("./earlyInput.ts");
  const heard: string[] = [];
  const early = document.querySelector("textarea")!;
  const press = (code: string, { key = code, ...modifiers }: KeyboardEventInit = {}) => {
    const event = new KeyboardEvent("keydown", { code, key, ...modifiers, bubbles: true, cancelable: true });
    // Browsers insert no text for a key whose default was prevented.
    if (!early.dispatchEvent(event) || key.length > 1) return;
    early.dispatchEvent(new InputEvent("beforeinput", { inputType: "insertText", data: key, bubbles: true }));
  };
  // Records ten events: seven keys, and a `beforeinput` for each of "Д", the space and "а".
  press("KeyN", { key: "n", ctrlKey: true });
  press("KeyL", { key: "Д" });
  press("Enter");
  press("Space", { key: " ", shiftKey: true });
  press("KeyF", { key: "f", ctrlKey: true });
  press("KeyF", { key: "а" });
  press("Tab");

  // Must be set before `HeldInput` is constructed, which remembers this field as the one to give
  // the focus back to.
  documentFocus.input = document.querySelector("input")!;
  documentFocus.input.addEventListener("beforeinput", (event) => {
    event.preventDefault();
    heard.push((event as InputEvent).data!);
  });
  // Takes several tasks, so that "а" would be heard before "search" if the release didn't wait
  // after Ctrl+F.
  const load = async () => {
    for (let turn = 0; turn < 5; turn++) await sleep(0);
  };
  // Added after the keys were pressed, so it hears only their repetition.
  window.addEventListener("keydown", ({ code }) => {
    heard.push(code);
    if (code === "KeyF") void runBeforeInput(load(), () => heard.push("search"));
  });
  // Repeating Ctrl+F calls `show`, which would otherwise load the real frame.
  vi.spyOn(frameStore, "show").mockResolvedValue();
  const held = new HeldInput();
  held.runInit();
  // Actions are registered after the early input was taken over.
  const action = { label: "", run: () => {} };
  // Applied at once only because no step is held before it.
  actionTable.add({ ...action, name: "create", keys: ["Mod+KeyN"], needsNoDocument: true });
  // Since this binds Shift+Space, the key itself is held and the recorded space after it is
  // dropped. That is why "Space" is heard below, and not " ".
  actionTable.add({ ...action, name: "selectRow", keys: ["Shift+Space"] });
  // `runInit` queued its microtask earlier, so the early input has been processed when this
  // continues.
  await Promise.resolve();
  expect([heard, held.hasEdits]).toEqual([["KeyN"], true]);
  await held.release();
  expect(heard).toEqual(["KeyN", "Д", "Enter", "Space", "KeyF", "search", "а", "Tab"]);
  expect(document.querySelector("textarea")).toBeNull();
});

test("held typing continues text that was typed elsewhere, up to the first key that doesn't write", async () => {
  document.body.innerHTML = `<input>`;
  documentFocus.input = document.querySelector("input")!;
  const heard: string[] = [];
  for (const type of ["beforeinput", "keydown"])
    documentFocus.input.addEventListener(type, (event) => {
      event.preventDefault();
      heard.push(event instanceof KeyboardEvent ? event.code : (event as InputEvent).data!);
    });
  // Becomes the steps "Д", "\b", "а", "\n", a function for ArrowUp, and "б".
  const events = ["Д", "Backspace", "а", "Enter", "ArrowUp", "б"].flatMap((key) => {
    const pressed = new KeyboardEvent("keydown", { key, code: key });
    return key.length > 1 ? pressed : [pressed, new InputEvent("beforeinput", { data: key })];
  });
  // Set by hand, because a module runs only once and the first test has already imported
  // `earlyInput.ts`.
  Object.assign(globalThis, { earlyInput: { events, end() {} } });
  const held = new HeldInput();
  held.runInit();
  await Promise.resolve();
  // "\b" removes the "Д" but not the earlier text, and ArrowUp ends the writing, so it stays held
  // together with "б".
  expect(held.applyHeldTyping("Ну ")).toBe("Ну а\n");
  await held.release(() => heard.push("first"));
  expect(heard).toEqual(["first", "ArrowUp", "б"]);
});

test("held text isn't written into the document behind a dialog whose button has the focus", async () => {
  document.body.innerHTML = `<input id="document"><button>Move</button>`;
  documentFocus.input = document.querySelector("input")!;
  // Simulates browsers, which insert text at the caret and not at the focus.
  const type = vi.fn((_command: string, _isShown: boolean, text: string) => {
    document.querySelector("input")!.value += text;
    return true;
  });
  Object.assign(document, { execCommand: type });

  const held = new HeldInput();
  held.runInit();
  const typeHeld = (data: string) => {
    const event = new InputEvent("beforeinput", { inputType: "insertText", data, bubbles: true });
    // `HeldInput` ignores untrusted events, and those created by a script are untrusted.
    Object.defineProperty(event, "isTrusted", { value: true });
    document.activeElement!.dispatchEvent(event);
  };
  typeHeld("50%");
  // Removes the held field first, so that `release` doesn't move the focus away from the button
  // later.
  held.releaseFocus();
  document.querySelector("button")!.focus();
  await held.release();
  expect(documentFocus.input).toHaveProperty("value", "");
});
