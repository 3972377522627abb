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
import { noOwnProperties } from "../../paragraphs/noOwnProperties.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { before, characterAfter, isAtEndOfParagraph, isAtStartOfParagraph, toCaret } from "../../places/places.ts";
import { makeRoomAt } from "../../typing/insertion.ts";
import { PageFinder } from "../createPageFieldContext.ts";
import { fieldsAround } from "../fieldsAround.ts";
import { applyContents } from "./applyContents.ts";
import { leaveForm } from "./leaveForm.ts";
import { buildTocSwitches, PRESET_LEVELS } from "./settings/tocSwitches.ts";

/** Only the body has headings to list. */
export function canInsertContents(): boolean {
  return !editorSelection.last.to.node.hasLocalRoot;
}

/**
 * Inserts a table of contents in paragraphs of its own behind the selection, and puts the caret behind it. Its page
 * numbers are those from before it took any room: `settlePageNumbers` corrects them.
 */
export const insertContents = command({ actionName: "insertContents" }, (): TocNode | undefined => {
  if (!canInsertContents()) return undefined;
  const paragraph = emptyParagraphBefore(findPlace(toCaret(leaveForm(editorSelection.last.to))));
  const following = paragraph.nextSibling!;
  const switches = buildTocSwitches({ headingLevels: PRESET_LEVELS, hyperlinks: true, useOutlineLevel: true });
  const contents = TocNode.fromInstrText(buildTocInstruction(switches));
  for (const mark of [contents, contents.end]) edit().insertChildElement(paragraph, mark, "prev");
  applyContents(contents, new PageFinder(), {
    rebuild: true,
    firstParagraphOperation: { kind: "reuse", formatting: "initialize" },
  });
  editorSelection.setCaret(before(following.head ?? following));
  return contents;
});

/** The node before which the entries go. A link or a field isn't cut in two: they go behind it. */
function findPlace(caret: MapperCursor): ModelTreeNode {
  const { node } = characterAfter(caret).from;
  const paragraph = node.parent!;
  const fields = fieldsAround(node).filter(({ end }) => ParagraphIdentity.is(end.parent));
  if (isAtStartOfParagraph(caret) && fields.every(({ parent }) => parent === paragraph)) return paragraph.firstChild!;
  const end = fields.at(-1)?.end;
  if (end) return isAtEndOfParagraph(before(end)) ? end.parent!.tail! : end.nextSibling!;
  return isAtEndOfParagraph(caret) ? paragraph.tail! : makeRoomAt(caret);
}

/** A paragraph always follows it, for the user to go on in. On an empty line he stays where he was. */
function emptyParagraphBefore(next: ModelTreeNode): ParagraphNode {
  const isCut = next !== next.parent!.firstChild;
  const following = (isCut ? edit().splitElement(next) : next.parent) as ParagraphNode;
  // Cut at its beginning, it would leave among the entries what another user types there at the same time.
  if (!isCut || following.hasContent) return edit().addToElement(following, ParagraphNode.new({}), "prev");
  edit().updateParagraphStyles(following, noOwnProperties(following), false);
  if (following.isLastInParent) edit().splitElement(following.firstChild!);
  return following;
}
