/*
 * Measures how long the editor stalls while a picture in a long document is dragged, resized or
 * dropped. The three benchmarks share one window: the first run opens and prepares it, and later
 * runs reuse it. So a run ends by putting the picture and the scroll position back where it found
 * them, or the next run would start from a different layout.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { sleep, unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import {
  DrivenApplication,
  type DrivenWindow,
  drawPicture,
  makeLongDocument,
  measureLongestPause,
} from "./testing/index.ts";

const FRAME = '[data-testid="picture-frame"]';

let opened: Promise<DrivenWindow> | undefined;

/** Opens a long document and inserts a selected picture with text around it in the middle. */
async function open(): Promise<DrivenWindow> {
  const application = await DrivenApplication.start();
  const [path, image] = [join(application.folder, "long.docx"), join(application.folder, "flag.png")];
  writeFileSync(path, makeLongDocument());
  const window = unwrap(await application.open(path), (reason) => new Error(reason));
  await window.resize(1400, 900);
  await drawPicture(window, image);
  await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
  await window.evaluate(`document.querySelector("article").scrollTop = 1e5`);
  await window.dropFiles({ x: 600, y: 400 }, image);
  // The drop is handled asynchronously. Undo becomes available once the picture has changed the
  // document, and only then is there something to the left of the cursor to select.
  await window.waitFor(`!document.querySelector('[data-action="undo"]').matches(':disabled, [aria-disabled="true"]')`);
  await window.press("Shift+ArrowLeft");
  await window.choose("format", "picture", "pictureWrapping", "pictureWrapMode.wrapSquare");
  return window;
}

/**
 * Measures the longest pause of the renderer while a picture is dragged. With `isDropped`, it also includes the new
 * layout of the text around the picture.
 */
function drag(name: string, from: string, to: { x: number; y: number }, isDropped = false): Benchmark {
  return {
    name: `a picture on 260 pages: the longest frame ${name}`,
    limit: 50,
    async run() {
      // The promise itself is stored, so the setup happens once, and it ends before the watch for
      // pauses starts.
      const window = await (opened ??= open());
      const { y: before } = await window.find(FRAME);
      const scrolled = await window.evaluate(`document.querySelector("article").scrollTop`);
      const stop = await measureLongestPause(window);
      // Runs while the pointer is still held down. Escape cancels the drag, so the release drops
      // nothing.
      const breakOff = async () => {
        // Near the edge, the pages scroll during this time.
        await sleep(1000);
        await window.press("Escape");
      };
      await window.drag(from, to, isDropped ? {} : { beforeRelease: breakOff });
      // A missing frame gives undefined, which also counts as moved. The negated wait at the end
      // therefore needs the frame to exist at its old height.
      const moved = `document.querySelector('${FRAME}')?.getBoundingClientRect().y !== ${before}`;
      if (isDropped) await window.waitFor(moved);
      const longest = await stop();
      // A cancelled drag has left nothing to undo. An undo there would take back a step of the
      // setup.
      if (isDropped) await window.press("Mod+KeyZ");
      await window.evaluate(`document.querySelector("article").scrollTop = ${scrolled}`);
      await window.waitFor(`!(${moved})`);
      return longest;
    },
  };
}

export default [
  drag("while it is dragged on to other pages", FRAME, { x: 800, y: 895 }),
  drag("while it is resized", '[data-picture-handle="se"]', { x: 1000, y: 700 }),
  drag("when it is dropped", FRAME, { x: 800, y: 650 }, true),
];
