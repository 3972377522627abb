// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { afterEach, expect, test } from "vitest";
import { documentFocus } from "../input/DocumentFocus.ts";
import { HeldInput } from "./HeldInput.ts";

afterEach(() => {
  service.destroy();
  document.body.replaceChildren();
});

test("what was typed before the page had a script reaches the document, with its line breaks", async () => {
  document.body.innerHTML = `<div id="root"><textarea class="zrv-held-input"></textarea></div><input id="document">`;
  document.querySelector("textarea")!.value = "Да\nнет";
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
  await held.release();
  expect(heard).toEqual(["Да", "Enter", "нет"]);
  expect(document.querySelector("textarea")).toBeNull();
});
