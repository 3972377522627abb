import { Initable, service } from "@zorvy/signals";
import {
  type CursorLike,
  isSameAuthor,
  type ModelTreeNode,
  type Range,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import { beforeCommand } from "../editing/command.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { beginParagraph } from "../paragraphs/beginParagraph.ts";
import { isStruck } from "../paragraphs/editingKeys.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { behind, cursorAt, isAtEndOfParagraph, offsetOf, paragraphOf, toCaret } from "../places/places.ts";
import { rangeBetween } from "../places/rangeBetween.ts";
import { leavesIn } from "../places/selectedNodes.ts";
import { type Side, textBeside } from "../tracking/replacedWords.ts";
import { typeText } from "../typing/typeText.ts";
import { takesRoom } from "./groups/groupingRules.ts";
import { leaveOldPlace, moveFrom } from "./movedText.ts";

/** Of a word that goes on, without the marks behind it. */
const REST_OF_WORD = /^\S*[\p{L}\p{N}]/u;

/** Lets what is written over struck-out words, or among them, be no part of another word once these have gone or are back. */
class StruckText extends Initable {
  override init(): void {
    super.init();
    beforeCommand(({ nature, replacesSelection }) => {
      if (!trackingSwitch.isTracking || !(nature === "typing" || replacesSelection)) return;
      const { caret, deletedFrom, kind, first } = editorSelection;
      // Most letters are typed into text that nobody has struck out.
      if (caret && !deletedFrom && !caret.node.del) return;
      const range = kind === "text" ? first : caret && rangeBetween(caret, deletedFrom ?? caret);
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
  if (!isStruck(paragraph)) {
    const word = range.isCaret ? struckWordAt(range.from) : undefined;
    if (!word || lastInsteadOf(word).del) keepBlank(range);
    if (word) goBehind(word);
  } else if (!moveFrom(paragraph.tail!) && !(range.isCaret && isAtEndOfParagraph(place))) {
    editorSelection.setCaret(place);
    beginParagraph();
  }
}

/** The text behind a caret that stands in the midst of a struck-out word, or among several that were replaced. */
function struckWordAt(caret: CursorLike): TextNode | undefined {
  const { node } = caret;
  if (!TextIdentity.is(node)) return undefined;
  const offset = offsetOf(caret);
  const left = offset ? node : textBeside(node, "prevSibling");
  const right = offset < node.length ? node : textBeside(node, "nextSibling");
  if (!left?.del || !right?.del || !isSameAuthor(left.ins?.author, right.ins?.author)) return undefined;
  const isWithin =
    /\S$/.test(left === node ? node.value.slice(0, offset) : left.value) &&
    /^\S/.test(right === node ? node.value.slice(offset) : right.value);
  return isWithin || !lastInsteadOf(right).del ? right : undefined;
}

/** The last text that stands in place of a struck-out one, or was struck out with it. */
function lastInsteadOf(struck: TextNode): TextNode {
  const isInstead = (text: TextNode) =>
    text.del ? !moveFrom(text) : text.ins && !isSameAuthor(text.ins.author, struck.ins?.author);
  let last = struck;
  for (let next = textBeside(struck, "nextSibling"); next && isInstead(next); next = textBeside(next, "nextSibling"))
    last = next;
  return last;
}

/** Puts the caret behind all that stands in place of a struck-out word, or behind what is left of that. What is typed there makes no word with it. */
function goBehind(word: TextNode): void {
  const last = lastInsteadOf(word);
  const next = textBeside(last, "nextSibling");
  const rest = /\S$/.test(last.value) && next && REST_OF_WORD.exec(next.value);
  const [text, end] = rest ? [next, rest[0].length] : [last, last.value.trimEnd().length];
  editorSelection.setCaret(text.del ? behind(text) : cursorAt(text, end));
  if (endsWithWord(text, end)) typeText(" ");
}

/** Whether a word stands right before an offset for whoever sees no struck-out text. */
function endsWithWord(text: TextNode, offset: number): boolean {
  let words = text.del ? "" : text.value.slice(0, offset);
  for (let next = textBeside(text, "prevSibling"); next && !/\s/.test(words); next = textBeside(next, "prevSibling"))
    if (!next.del) words = next.value + words;
  return /[\p{L}\p{N}]\S*$/u.test(words);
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
