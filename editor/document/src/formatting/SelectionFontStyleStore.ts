import { service } from "@zorvy/signals";
import { findRenderStyleWith, isHiddenByRevision, isTextNodeBase, ParagraphGlyphIdentity } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { leavesIn } from "../positions/selectedNodes.ts";
import { SelectionSummary } from "../selection/SelectionSummary.ts";
import { typingProps } from "../typing/insertion.ts";
import { type FontStyle, fontStyleOf } from "./FontStyle.ts";

/**
 * Yields the formatting of the selected text or, at a caret, of text typed there. Includes paragraph marks only if
 * nothing else is selected, because users can't see them.
 */
export function* selectedFontStyles(): Generator<FontStyle> {
  const { caret, ranges, formattedRanges: described } = editorSelection;
  const marks = new Set<FontStyle>();
  let hasText = false;
  for (const range of caret ? [] : ranges) {
    for (const node of leavesIn(range)) {
      if (!isTextNodeBase(node) || isHiddenByRevision(node)) continue;
      const style = fontStyleOf(node.renderStyle);
      if (ParagraphGlyphIdentity.is(node)) marks.add(style);
      else {
        hasText = true;
        yield style;
      }
    }
  }
  if (hasText) return;
  yield* marks.size ? marks : [fontStyleOf(findRenderStyleWith(described[0]!.from.node, typingProps()))];
}

/** The character formatting that the controls display. */
export class SelectionFontStyleStore extends SelectionSummary<FontStyle> {
  protected read(): Iterator<FontStyle> {
    return selectedFontStyles();
  }
}

export const selectionFontStyleStore = service(SelectionFontStyleStore);
