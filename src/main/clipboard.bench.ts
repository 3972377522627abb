/*
 * Times how long a long document takes to copy and to paste into a new window, up to the frame
 * that shows the result. The paste uses what the copy left on the system's clipboard, so both are
 * measured in one run, whose promise `session` keeps for both benchmarks.
 */
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, DrivenDocument, makeLongDocument, waitFor } from "./testing/index.ts";

/** Sets `isCopied` when the renderer has written a copy to the system's clipboard. */
const watchCopy = `{
  const { write } = Clipboard.prototype;
  Clipboard.prototype.write = async function (items) { await write.call(this, items); window.isCopied = true; };
}`;

/**
 * The new document starts with nothing to undo, so an enabled button shows that the paste has
 * arrived.
 */
const canUndo = `!document.querySelector('[data-action="undo"]').matches(":disabled, [aria-disabled=true]")`;

async function timeBoth() {
  const application = await DrivenApplication.start();
  const source = await DrivenDocument.of(await application.openFile("long.docx", makeLongDocument()));
  const time = async (window: DrivenDocument, key: string, isDone: string) => {
    await window.selection();
    const start = performance.now();
    await window.press(key);
    await waitFor(key, () => window.evaluate<boolean>(isDone));
    // A timeout set in a frame callback fires after that frame, so drawing counts too.
    await window.evaluate("new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))");
    return performance.now() - start;
  };
  await source.evaluate(watchCopy);
  await source.press("Mod+KeyA");
  const copy = await time(source, "Mod+KeyC", "window.isCopied");
  const paste = await time(await DrivenDocument.of(await application.create()), "Mod+KeyV", canUndo);
  return { copy, paste };
}

let session: ReturnType<typeof timeBoth> | undefined;

export default [
  { name: "copying all of 260 pages", limit: 2000, rounds: 1, run: async () => (await (session ??= timeBoth())).copy },
  { name: "pasting 260 pages", limit: 5000, rounds: 1, run: async () => (await (session ??= timeBoth())).paste },
] satisfies Benchmark[];
