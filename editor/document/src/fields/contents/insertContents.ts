import {
  buildTocInstruction,
  type MapperCursor,
  type ModelTreeNode,
  ParagraphIdentity,
  ParagraphNode,
  TocNode,
} from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { createFormattingRemoval } from "../../paragraphs/createFormattingRemoval.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import {
  characterAfter,
  cursorBefore,
  isAtEndOfParagraph,
  isAtStartOfParagraph,
  toCaretPosition,
} from "../../positions/positions.ts";
import { splitAtCaret } from "../../typing/insertion.ts";
import { PageFinder } from "../createPageFieldContext.ts";
import { fieldsAround } from "../fieldsAround.ts";
import { applyContents } from "./applyContents.ts";
import { findTocPosition } from "./findTocPosition.ts";
import { buildTocSwitches, PRESET_LEVELS } from "./settings/tocSwitches.ts";

/** Only the body can have a table of contents. */
export function canInsertContents(): boolean {
  return !editorSelection.last.to.node.hasLocalRoot;
}

/**
 * Inserts a table of contents in new paragraphs after the selection, and moves the caret after it. Its page numbers may
 * be outdated because it has moved the headings: `correctPageNumbers` corrects them.
 */
export const insertContents = command({ actionName: "insertContents" }, (): TocNode | undefined => {
  if (!canInsertContents()) return undefined;
  const paragraph = emptyParagraphBefore(findPlace(toCaretPosition(findTocPosition(editorSelection.last.to))));
  const following = paragraph.nextSibling!;
  const switches = buildTocSwitches({ headingLevels: PRESET_LEVELS, hyperlinks: true, useOutlineLevel: true });
  const contents = TocNode.fromInstrText(buildTocInstruction(switches));
  for (const mark of [contents, contents.end]) edit().insertChildElement(paragraph, mark, "prev");
  applyContents(contents, new PageFinder(), {
    rebuild: true,
    firstParagraphOperation: { kind: "reuse", formatting: "initialize" },
  });
  editorSelection.setCaret(cursorBefore(following.head ?? following));
  return contents;
});

/** Returns the node before which to insert the entries. Links and fields aren't split: the entries go after them. */
function findPlace(caret: MapperCursor): ModelTreeNode {
  const { node } = characterAfter(caret).from;
  const paragraph = node.parent!;
  const fields = fieldsAround(node).filter(({ end }) => ParagraphIdentity.is(end.parent));
  if (isAtStartOfParagraph(caret) && fields.every(({ parent }) => parent === paragraph)) return paragraph.firstChild!;
  const end = fields.at(-1)?.end;
  if (end) return isAtEndOfParagraph(cursorBefore(end)) ? end.parent!.tail! : end.nextSibling!;
  return isAtEndOfParagraph(caret) ? paragraph.tail! : splitAtCaret(caret);
}

/**
 * Returns a new empty paragraph before `next`. There is always another paragraph after it, where the user can continue.
 */
function emptyParagraphBefore(next: ModelTreeNode): ParagraphNode {
  const isCut = next !== next.parent!.firstChild;
  const following = (isCut ? edit().splitElement(next) : next.parent) as ParagraphNode;
  // Splitting the paragraph at its start would put text that another user types there into the table of contents.
  if (!isCut || following.hasContent) return edit().addToElement(following, ParagraphNode.new({}), "prev");
  edit().updateParagraphStyles(following, createFormattingRemoval(following), false);
  if (following.isLastInParent) edit().splitElement(following.firstChild!);
  return following;
}
