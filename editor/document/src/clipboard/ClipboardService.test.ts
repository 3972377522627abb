import { AssetManager, desktopService } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { service } from "@zorvy/signals";
import { keyValueStore, ok, type Result, withResolvers } from "@zorvy/utils";
import { InlineDrawingNode, nodesBetween, TreePictureNode } from "@zorvy/zizove";
import { expect, onTestFinished, test, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { revisionGroups } from "../review/groups/RevisionGroups.ts";
import { openEditor, type TestEditor } from "../testing/index.ts";
import { sampleBytes } from "../testing/sampleImage.ts";
import { p } from "../testing/xml.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { typeText } from "../typing/typeText.ts";
import { clipboardService } from "./ClipboardService.ts";
import { newParagraph } from "./Fragment.ts";

service.override(assetManager, AssetManager);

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

test("words that are cut and pasted are one tracked change, however late they are pasted", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-05-01T10:00:59Z") });
  const ClipboardItem = class {
    constructor(readonly forms: object) {}
  };
  const write = ([{ forms }]: [{ forms: object }]) => Promise.all(Object.values(forms));
  vi.stubGlobal("ClipboardItem", ClipboardItem);
  vi.stubGlobal("navigator", { clipboard: { write } });
  for (const use of ["getItem", "setItem"] as const) vi.spyOn(keyValueStore, use).mockResolvedValue(undefined);
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  const editor = await openEditor(p("one two three"));
  service.instantiate(revisionMode);
  setTracking(true);
  editor.select("one[ two]");
  await clipboardService.cut();
  vi.setSystemTime("2026-05-01T10:05:00Z");
  editor.select("three|");
  await clipboardService.pasteFrom(async () => ({ plainText: " two" }));
  expect(revisionGroups.groups.map(({ isMove }) => isMove)).toEqual([true]);
  editor.select("|one");
  await clipboardService.pasteFrom(async () => ({ plainText: " three" }));
  expect(revisionGroups.groups.map(({ isMove }) => isMove)).toEqual([false, true]);
});

test.each([
  ["none", {}, [60, 30]],
  ["its width only", { cx: 20 }, [20, 10]],
])("a text is pasted at once, and its picture gets its size when it comes: %s is known", async (_, known, [cx, cy]) => {
  const editor = (await openEditor(p("a"))).select("a|");
  const answer = withResolvers<Result<Uint8Array, string>>();
  service.mock(desktopService, { api: { FetchImage: { ask: () => answer.promise } } as never });
  vi.stubGlobal("createImageBitmap", async () => ({ width: 60, height: 30 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const drawing = { _typeName: InlineDrawingNode._typeName, extent: known };
  const picture = { _typeName: TreePictureNode._typeName, embed: "1", drawing };
  const fragment = {
    blocks: [newParagraph([picture])],
    images: { 1: "https://example.com/a" },
    inlineLastParagraph: true,
  };
  await clipboardService.pasteFrom(async () => ({ lmScrivo: JSON.stringify(fragment) }));
  expect(editor.text).toBe("a◻|¶");

  const nodes = () => [...nodesBetween(editor.document.head!, editor.document.tail!)];
  const extent = () => nodes().flatMap((node) => (TreePictureNode.is(node) ? node.drawing!.extent : []))[0];
  answer.resolve(ok(sampleBytes));
  await expect.poll(extent).toEqual({ cx, cy });
  for (const step of ["undo", "redo"] as const) commandManager[step]();
  expect(extent()).toEqual({ cx, cy });
});
