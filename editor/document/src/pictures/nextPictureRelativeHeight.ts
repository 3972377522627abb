import { AnchorDrawingNode, nodesBetween, PictureKind, UnsupportedRunChildIdentity } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

/** The largest value that a file can store. */
const MAX_RELATIVE_HEIGHT = 2 ** 32 - 1 - 0x0f000000;

/** Returns the `relativeHeight` that puts a picture in front of all other floating objects. */
export function nextPictureRelativeHeight(): number {
  const { document } = commandManager;
  let highest = 0;
  for (const story of [document, ...document.traversableRoots]) {
    for (const node of nodesBetween(story.head!, story.tail!)) {
      const { drawing } = (PictureKind.is(node) ? node : UnsupportedRunChildIdentity.is(node) && node.figure) || {};
      if (AnchorDrawingNode.is(drawing)) highest = Math.max(highest, drawing.relativeHeight ?? 0);
    }
  }
  return Math.min(highest + 1, MAX_RELATIVE_HEIGHT);
}
