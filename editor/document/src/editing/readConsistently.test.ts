import { expect, test, vi } from "vitest";
import { openEditor } from "../testing/openEditor.ts";
import { typeText } from "../typing/typeText.ts";
import { readConsistently } from "./readConsistently.ts";

const STEPS = 40;
const STEP_MS = 2;

test("a long document is read completely within a few attempts while its user types continuously", async () => {
  const editor = await openEditor("<w:p/>");
  editor.select("|¶");
  let now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => now);
  const typing = setInterval(() => typeText("x"));
  let attempts = 0;
  const { result } = await readConsistently(editor.document, function* () {
    attempts++;
    const read = new Set<string>();
    for (let step = 0; step < STEPS; step++) {
      now += STEP_MS;
      read.add(editor.plainText);
      yield;
    }
    return read;
  }).finally(() => clearInterval(typing));
  expect(result.size).toBe(1);
  expect(attempts).toBeLessThanOrEqual(5);
});
