import { withResolvers } from "@zorvy/utils";
import { expect, test } from "vitest";
import { openEditor, type TestEditor } from "../testing/index.ts";
import { p } from "../testing/xml.ts";
import { typeText } from "../typing/typeText.ts";
import { clipboardService } from "./ClipboardService.ts";

type Step = "paste" | ((editor: TestEditor) => unknown);
const select = (pattern: string) => (editor: TestEditor) => editor.select(pattern);

test.each<[string, Step[], string]>([
  ["two in a row follow each other", ["paste", "paste"], "a12|¶b c¶"],
  ["what is typed meanwhile stands behind", ["paste", () => typeText("x")], "a1x|¶b c¶"],
  ["one that waits its turn keeps its place", ["paste", select("b|"), "paste", select("|c")], "a1¶b2 |c¶"],
  ["what is selected meanwhile stays so", ["paste", select("[b]"), "paste", select("[c]")], "a1¶2 [c]¶"],
  ["the caret ends behind the last", ["paste", select("c|"), "paste"], "a1¶b c2|¶"],
])("pastes while the clipboard is slow: %s", async (_, steps, expected) => {
  const editor = (await openEditor(p("a") + p("b c"))).select("a|");
  const clipboard = withResolvers<void>();
  const pastes: Promise<void>[] = [];
  for (const step of steps) {
    const plainText = String(pastes.length + 1);
    if (step === "paste") pastes.push(clipboardService.pasteFrom(() => clipboard.promise.then(() => ({ plainText }))));
    else step(editor);
    // Each key has a task of its own.
    await new Promise((resolve) => setTimeout(resolve));
  }
  clipboard.resolve();
  await Promise.all(pastes);
  expect(editor.text).toBe(expected);
});
