import { ParagraphGlyphIdentity, type Range } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { paragraphOf, startOf, toCaret } from "../../places/places.ts";
import type { BringBack } from "../cutToMove.ts";
import { moveTextRange } from "../drag/moveTextRange.ts";
import { touches } from "../drag/touches.ts";

/**
 * Puts at the caret what was cut out, itself and no copy of it: so it has all that others write there at the same time. Returns whether that was
 * possible.
 */
export function pasteMoved(bringBack: BringBack): boolean {
  return editorSelection.caret !== undefined && !trackingSwitch.isTracking && bringBack(moveToCaret);
}

const moveToCaret = command({ actionName: "paste" }, (range: Range) => {
  const { from: target } = editorSelection.first;
  // It may be back where it was.
  if (touches(range, target)) editorSelection.select([range]);
  else moveTextRange(target, [range]);
  const { to } = editorSelection.last;
  // Whole paragraphs never go behind the last one.
  editorSelection.setCaret(ParagraphGlyphIdentity.is(to.node) ? startOf(paragraphOf(to).nextSibling!) : toCaret(to));
});
