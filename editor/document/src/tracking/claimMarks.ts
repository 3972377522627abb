import { isSameAuthor, type ModelTreeNode, ParagraphGlyphIdentity, type RevisionNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { toData } from "../instructions/snapshots.ts";
import { exchange, paragraphBeside } from "./exchangeMarks.ts";
import { moveOf } from "./newRevision.ts";
import { wordsOf } from "./passParagraphMarks.ts";

/**
 * To be called before text goes elsewhere or is deleted. Whoever writes a paragraph behind another one gets the old mark at the end of his own, while
 * his mark ends the old text. Here they change places, so that all of a new paragraph goes, and nothing of it stays with the text before.
 */
export function claimMarks(going: readonly ModelTreeNode[]): void {
  const marks: ModelTreeNode[] = going.filter(ParagraphGlyphIdentity.is);
  const last = marks.at(-1);
  // What was written behind an old text has the mark of that.
  let block = last?.ins && !isNew(last) ? paragraphBeside(last.parent!, "nextSibling") : undefined;
  for (; block && isNew(block.tail!); block = paragraphBeside(block, "nextSibling")) marks.push(block.tail!);
  for (const mark of marks.reverse()) {
    const own = findOwnMark(mark);
    if (own) passMark(own, mark);
  }
}

/** The old mark is as it was once the words are gone for which it becomes a new one: others may reject them, or their author undo them, meanwhile. */
function passMark(own: ModelTreeNode, mark: ModelTreeNode): void {
  const { plain } = trackingSwitch;
  const [begun, old] = [own, mark].map(({ ins }) => ins && toData(ins));
  const written = wordsOf(mark.parent!).find(({ ins }) => isSameAuthor(ins!.author, own.ins!.author))!;
  for (const end of [own, mark]) plain.setNodeAsProperty(end, undefined, ["ins"]);
  if (old) plain.setNodeAsProperty(own, old, ["ins"]);
  commandManager.handle([TreeOp.Empty, { passedTo: written._id }]);
  plain.setNodeAsProperty(mark, begun, ["ins"]);
}

/** To be called when text has been moved. The mark that came with a paragraph in which all is new belongs to its words, and not to the move. */
export function joinMarksToNew(moved: readonly ModelTreeNode[]): void {
  const paragraphs = [...new Set(moved.map(({ parent }) => parent!))];
  const { tail } = paragraphs.at(-1)!;
  // Where the last one has got an old mark, as at the end of a text, each came with the mark above.
  const isShifted = !tail!.ins && isNew(tail!) && moved.includes(wordsOf(paragraphs[0]!)[0]!);
  for (const paragraph of paragraphs) {
    const mark = isShifted ? paragraphBeside(paragraph, "prevSibling")?.tail : paragraph.tail!;
    const move = mark?.ins && moveOf(mark.ins);
    const isOfMove = ({ ins }: ModelTreeNode) => ins !== undefined && moveOf(ins) === move;
    if (!move || !isNew(paragraph.tail!)) continue;
    if (!moved.includes(mark) && (!isShifted || wordsOf(mark.parent!).some(isOfMove))) continue;
    const words = wordsOf(paragraph);
    if (words.some(({ ins }) => moveOf(ins!))) continue;
    const { author, date, unsupported } = toData(words[0]!.ins!);
    trackingSwitch.plain.setNodeAsProperty(mark, { id: mark.ins!.id, author, date, unsupported }, ["ins"]);
  }
}

/**
 * To be called when whole paragraphs have been put behind another one. If the mark of that has come with the text which follows them now, it stays
 * with that, and theirs goes above them: else they would stand in the midst of a change that isn't theirs.
 */
export function passBeginning(first: ModelTreeNode, last: ModelTreeNode): void {
  const above = paragraphBeside(first, "prevSibling")?.tail;
  const next = paragraphBeside(last, "nextSibling");
  const [word] = above && next && beginsNext(above) ? wordsOf(next) : [];
  if (word?.ins && isSameChange(word.ins, above!.ins)) exchange(above!, last.tail!);
}

/** Whether an inserted mark has come with what stands behind it: its author has put it at the end of a text that was there, or behind more that he has put there. */
export function beginsNext({ ins, del, parent }: ModelTreeNode): boolean {
  if (!ins || del) return false;
  let block = parent!;
  while (wordsOf(block).every((word) => isSameChange(ins, word.ins))) {
    const above = paragraphBeside(block, "prevSibling");
    if (!above || !isSameChange(ins, above.tail!.ins)) return false;
    block = above;
  }
  return true;
}

function isSameChange(one: RevisionNode, other: RevisionNode | undefined): boolean {
  return other !== undefined && isSameAuthor(one.author, other.author) && moveOf(one) === moveOf(other);
}

/** Whether a mark ends nothing but what was inserted. */
export function isNew({ parent }: ModelTreeNode): boolean {
  const words = wordsOf(parent!);
  return words.length > 0 && words.every(({ ins }) => ins);
}

/** The mark with which somebody has begun a new paragraph, if that ends with another's. There may be new ones in between. */
function findOwnMark(mark: ModelTreeNode): ModelTreeNode | undefined {
  const isWriter = (other: ModelTreeNode) =>
    wordsOf(mark.parent!).some(({ ins }) => !moveOf(ins!) && isSameAuthor(ins!.author, other.ins?.author));
  // The last mark of a text stays where it is.
  if (mark.del || mark.parent!.isLastInParent || !isNew(mark) || isWriter(mark)) return undefined;
  let before = paragraphBeside(mark.parent!, "prevSibling")?.tail;
  while (before?.ins && !before.del) {
    if (isWriter(before) && !moveOf(before.ins)) return before;
    before = isNew(before) ? paragraphBeside(before.parent!, "prevSibling")?.tail : undefined;
  }
  return undefined;
}
