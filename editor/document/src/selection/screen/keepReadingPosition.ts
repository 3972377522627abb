import { viewport } from "@zorvy/graphics";
import { findPagePositions } from "@zorvy/mapper";
import { TextIdentity } from "@zorvy/zizove";
import { cursorBefore } from "../../positions/positions.ts";
import { documentView } from "../../view/DocumentView.ts";
import { selectionFocusStore } from "../SelectionFocusStore.ts";
import { readingPosition } from "./ReadingPosition.ts";

/**
 * Keeps the first visible text without revisions in place on the screen. Call this before many changes are made or
 * displayed at once.
 */
export function keepReadingPosition(): void {
  const { builder, pages: view } = documentView;
  if (!builder || !view || !viewport.viewport.y) return;
  for (let [index, last] = view.visiblePages; index <= last && builder.pages[index]; index++) {
    for (const paragraph of findPagePositions(builder.pages[index]!).lines.keys()) {
      if (!paragraph.closestRoot.isRoot) continue;
      const texts = [...paragraph.effectiveChildren].filter((node) => TextIdentity.is(node) && !node.ins && !node.del);
      if (texts.some((text) => readingPosition.hold(cursorBefore(text)))) return;
    }
  }
}

/**
 * Keeps the selection in place on the screen if it is visible, otherwise the text that is. Call this before a change of
 * styles or pages, which moves the whole document.
 */
export function keepSelectionInPlace(): void {
  if (!readingPosition.hold(selectionFocusStore.ends.focusPointer)) keepReadingPosition();
}
