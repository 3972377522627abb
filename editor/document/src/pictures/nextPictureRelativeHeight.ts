import { AnchorDrawingNode, nodesBetween, PictureKind, UnsupportedRunChildIdentity } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

/** The greatest that a file can hold. */
const HIGHEST = 2 ** 32 - 1 - 0x0f000000;

/** The `relativeHeight` that puts a picture over all that floats in the document. */
export function nextPictureRelativeHeight(): number {
  const { document } = commandManager;
  let highest = 0;
  for (const story of [document, ...document.traversableRoots]) {
    for (const node of nodesBetween(story.head!, story.tail!)) {
      const { drawing } = (PictureKind.is(node) ? node : UnsupportedRunChildIdentity.is(node) && node.figure) || {};
      if (AnchorDrawingNode.is(drawing)) highest = Math.max(highest, drawing.relativeHeight ?? 0);
    }
  }
  return Math.min(highest + 1, HIGHEST);
}
