// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { documentFocus } from "../input/DocumentFocus.ts";
import { HeldInput } from "./HeldInput.ts";

afterEach(() => {
  service.destroy();
  document.body.replaceChildren();
});

test.each([
  ["reaches the document, with its keys", "", ["Да", "Enter", "нет", "Tab", "5", "Tab", "Enter", "Backspace"]],
  ["goes on with an earlier text", "Ну ", []],
])("what was typed before the page had a script %s", async (_, earlier, written) => {
  const field = `<textarea class="zrv-held-input"></textarea>`;
  document.body.innerHTML = `<div class="zrv-editor">${field.repeat(4)}</div><input id="document">`;
  const [first, second, third] = document.querySelectorAll("textarea");
  first!.value = "Да\nнет";
  second!.value = "5";
  third!.focus();
  documentFocus.input = document.querySelector("input")!;
  const heard: string[] = [];
  documentFocus.input.addEventListener("beforeinput", (event) => {
    event.preventDefault();
    heard.push((event as InputEvent).data!);
  });
  documentFocus.input.addEventListener("keydown", ({ code }) => heard.push(code));

  const held = new HeldInput();
  held.runInit();
  expect(held.hasEdits).toBe(true);
  expect(document.querySelectorAll("textarea")).toHaveLength(1);
  // The third field has heard its key.
  document.activeElement!.dispatchEvent(new InputEvent("beforeinput", { inputType: "insertLineBreak" }));
  const pressed = new KeyboardEvent("keydown", { key: "Backspace", code: "Backspace" });
  Object.defineProperty(pressed, "isTrusted", { value: true });
  window.dispatchEvent(pressed);
  if (earlier) expect(held.goOnWith(earlier)).toBe(`${earlier}Да\nнет\t5\t`);
  await held.release(() => heard.push("first"));
  expect(heard).toEqual(["first", ...written]);
  expect(document.querySelector("textarea")).toBeNull();
});

test("what was typed before a dialog's button had the focus isn't written into the document behind it", async () => {
  document.body.innerHTML = `<input id="document"><button>Move</button>`;
  documentFocus.input = document.querySelector("input")!;
  // As browsers do, which type where the caret is and not where the focus is.
  const type = vi.fn((_command: string, _isShown: boolean, text: string) => {
    document.querySelector("input")!.value += text;
    return true;
  });
  Object.assign(document, { execCommand: type });

  const held = new HeldInput();
  held.runInit();
  const typeHeld = (data: string) => {
    const event = new InputEvent("beforeinput", { inputType: "insertText", data, bubbles: true });
    Object.defineProperty(event, "isTrusted", { value: true });
    document.activeElement!.dispatchEvent(event);
  };
  typeHeld("50%");
  held.giveUpFocus();
  document.querySelector("button")!.focus();
  await held.release();
  expect(documentFocus.input).toHaveProperty("value", "");
});
