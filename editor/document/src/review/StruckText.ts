import { Initable, service } from "@zorvy/signals";
import { type ModelTreeNode, type Range, TextIdentity, type TextNode } from "@zorvy/zizove";
import { beforeCommand } from "../editing/command.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { beginParagraph } from "../paragraphs/beginParagraph.ts";
import { isStruck } from "../paragraphs/editingKeys.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtEndOfParagraph, offsetOf, paragraphOf, toCaret } from "../places/places.ts";
import { rangeBetween } from "../places/rangeBetween.ts";
import { leavesIn } from "../places/selectedNodes.ts";
import { type Side, textBeside } from "../tracking/replacedWords.ts";
import { takesRoom } from "./groups/groupingRules.ts";
import { leaveOldPlace, moveFrom } from "./movedText.ts";

/** Lets what is written over struck-out words, or among them, be no part of another word once these have gone or are back. */
class StruckText extends Initable {
  override init(): void {
    super.init();
    beforeCommand(({ nature, replacesSelection }) => {
      if (!trackingSwitch.isTracking || !(nature === "typing" || replacesSelection)) return;
      const { caret, deletedFrom = caret, kind, first } = editorSelection;
      const range = kind === "text" ? first : caret && rangeBetween(caret, deletedFrom!);
      if (range && !leaveOldPlace(range)) standApart(range);
    });
  }
}

export const struckText = service(StruckText);

function standApart(range: Range): void {
  const leaves = [...leavesIn(range)].filter(takesRoom);
  if (!leaves.length || !leaves.every((leaf) => leaf.del && !moveFrom(leaf))) return;
  const place = toCaret(range.to);
  const paragraph = paragraphOf(place);
  if (!isStruck(paragraph)) keepBlank(range);
  else if (!moveFrom(paragraph.tail!) && !(range.isCaret && isAtEndOfParagraph(place))) {
    editorSelection.setCaret(place);
    beginParagraph();
  }
}

/** Of words that were struck out together with the space beside them, that stays if something stands there in place of just some of them. */
function keepBlank({ from, to, isCaret }: Range): void {
  const [before, behind] = [struckFrom(from.node, "prevSibling"), struckFrom(to.node, "nextSibling")];
  const [first, last] = [before.at(-1), behind.at(-1)];
  if (!first || !last) return;
  const isAtStart = first === from.node && !offsetOf(from);
  const isAtEnd = last === to.node && offsetOf(to) === last.length;
  if (isCaret ? isAtStart || isAtEnd : isAtStart && isAtEnd) return;
  const [left, right] = [textBeside(first, "prevSibling"), textBeside(last, "nextSibling")];
  if (/\s$/.test(last.value) && /^\S/.test(right?.value ?? "")) restore(last, last.length - 1);
  else if (/^\s/.test(first.value) && /\S$/.test(left?.value ?? "")) restore(first, 0);
}

function struckFrom(node: ModelTreeNode, side: Side): TextNode[] {
  const texts: TextNode[] = [];
  let text = TextIdentity.is(node) ? node : undefined;
  for (; text?.del && !moveFrom(text); text = textBeside(text, side)) texts.push(text);
  return texts;
}

function restore(text: TextNode, offset: number): void {
  const { plain } = trackingSwitch;
  const blank = offset ? plain.splitText(text, offset) : text;
  if (blank.length > 1) plain.splitText(blank, 1);
  plain.setNodeAsProperty(blank, undefined, ["del"]);
}
