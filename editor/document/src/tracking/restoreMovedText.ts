import { groupBy } from "@zorvy/utils";
import {
  AnchorEndNode,
  BookmarkEndIdentity,
  BookmarkIdentity,
  CommentRangeIdentity,
  compareNodes,
  isInReadOnlyText,
  isSameAuthor,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  RevisionNode,
  TextIdentity,
} from "@zorvy/zizove";
import { isMarker, isStartMarker, otherMarkerOf } from "../editing/markers.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { threadCopiesOf } from "../editing/threadCopies.ts";
import { toData } from "../instructions/snapshots.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { canHoldCaret, cursorBefore, toCaretPosition } from "../positions/positions.ts";
import { isResolvedInPlace, moveIdOf, revisionsOfMoves } from "./newRevision.ts";

type Marks = ReadonlySet<RevisionNode>;

/**
 * Must be called before revisions are rejected. If another author has changed moved text, that text is moved back with
 * these changes and replaces the deleted original. Otherwise only its bookmarks and comments are moved back. Returns
 * the revisions that must be accepted instead.
 */
export function restoreMovedText(rejected: Marks): RevisionNode[] {
  const moves = new Set([...rejected].flatMap((revision) => moveIdOf(revision) ?? []));
  return [...moves].flatMap((move) => {
    const changes = revisionsOfMoves([move]);
    const marks = new Set(changes.filter((mark) => !isResolvedInPlace(mark)));
    const [old, now] = [groupByParagraph(marks, "del"), groupByParagraph(marks, "ins")];
    if (!old.length || old.length !== now.length || !changes.every((mark) => rejected.has(mark))) return [];
    const ranges = now.map((line) => stretchOf(line, marks));
    const isMoved = ({ ins }: ModelTreeNode) => ins !== undefined && marks.has(ins);
    const stays = (revision: RevisionNode | undefined) => revision !== undefined && !rejected.has(revision);
    // A picture or note that was deleted from the moved text must be restored.
    const hasOthers =
      countObjects(old) === countObjects(now) &&
      ranges.flat().some((node) => (isMoved(node) ? stays(node.del) : node.length && (!node.ins || stays(node.ins))));
    const { plain } = trackingSwitch;
    const back: RevisionNode[] = [];
    for (const [index, range] of ranges.entries()) {
      const words = old[index]!;
      const moved = range.filter(isMoved);
      const mark = now[index]![0]!.parent!.tail!;
      // If another author has deleted a whole moved paragraph, its deletion is moved back too. Otherwise an empty
      // paragraph would remain here.
      if (hasOthers && isMoved(mark) && [mark, ...moved].every(({ del }) => stays(del)))
        takeBackDeletion(mark, words[0]!.parent!.tail!, marks);
      if (hasOthers) back.push(...insertionsToKeep(moved, words, rejected));
      let passed = 0;
      for (const node of range) {
        const last = words[Math.min(passed, words.length) - 1];
        if (hasOthers) plain.moveToElement(words[0]!, node, "prev");
        else if (isMoved(node)) passed++;
        else if (belongsToText(node) && last && !isStartMarker(node)) plain.moveToElement(last, node);
        else if (belongsToText(node)) plain.moveToElement(words[passed] ?? last!, node, "prev");
      }
    }
    if (!hasOthers) return [];
    // After a move, the moved text is selected. Without this, the selection would extend from the old to the new
    // position.
    if (!editorSelection.caret) editorSelection.setCaret(toCaretPosition(cursorBefore(now[0]![0]!)));
    return [...old.flat().map(({ del }) => del!), ...back];
  });
}

/** Paragraph marks aren't moved back. Only another author's deletion of the mark is. */
function takeBackDeletion(mark: ModelTreeNode, origin: ModelTreeNode, marks: Marks): void {
  if (!origin.del || !marks.has(origin.del)) return;
  const deletion = toData(mark.del!);
  trackingSwitch.plain.setNodeAsProperty(mark, undefined, ["del"]);
  trackingSwitch.plain.setNodeAsProperty(origin, deletion, ["del"]);
}

/**
 * Returns the insertions of moved-back text that must be accepted. If the original text was itself an insertion, the
 * text becomes that insertion again.
 */
function insertionsToKeep(moved: readonly ModelTreeNode[], words: readonly ModelTreeNode[], rejected: Marks) {
  const origins = [...words];
  const taken = new Set<RevisionNode>();
  let passed = 0;
  return moved.flatMap((node) => {
    while (origins.length > 1 && passed >= origins[0]!.length) passed -= origins.shift()!.length;
    passed += node.length;
    const { ins } = origins[0]!;
    if (!ins) return node.ins!;
    // Comments refer to the id of a revision, so it must be unique.
    const id = taken.has(ins) ? RevisionNode.newId() : ins.id;
    if (!rejected.has(ins)) trackingSwitch.plain.setNodeAsProperty(node, { ...toData(ins), id }, ["ins"]);
    taken.add(ins);
    return [];
  });
}

/**
 * Returns the text nodes of one half of a move, grouped by paragraph, or an empty array if the half contains tables or
 * is read-only.
 */
function groupByParagraph(marks: Marks, half: "ins" | "del"): ModelTreeNode[][] {
  const nodes = Array.from(marks, (mark) => mark.getTreeNode()!).filter((node) => node[half] && marks.has(node[half]));
  if (!nodes.every((node) => ParagraphIdentity.is(node.parent) && !isInReadOnlyText(node))) return [];
  const words = nodes.filter((node) => !ParagraphGlyphIdentity.is(node)).sort((a, b) => compareNodes(a, b, true));
  return [...groupBy(words, ({ parent }) => parent).values()];
}

/**
 * Returns the nodes from the first to the last moved one in a paragraph. Includes adjacent insertions that replace the
 * last moved text, or that are in a moved paragraph.
 */
function stretchOf(line: readonly ModelTreeNode[], marks: Marks): ModelTreeNode[] {
  let [first, last] = [line[0]!, line.at(-1)!];
  const { del, parent: paragraph } = last;
  const isMoved = [paragraph, paragraph!.prevSibling].some((block) => block?.tail?.ins && marks.has(block.tail.ins));
  const isWithThem = ({ ins }: ModelTreeNode) =>
    ins && !isResolvedInPlace(ins) && (isMoved || isSameAuthor(ins.author, del?.author));
  // The marker of a field that counts as one character is text.
  const goesAlong = (node: ModelTreeNode) => !node.isSentinel && ((isMarker(node) && !node.length) || isWithThem(node));
  while (goesAlong(first.prevSibling!)) first = first.prevSibling!;
  while (goesAlong(last.nextSibling!)) last = last.nextSibling!;
  const all = [first];
  while (all.at(-1) !== last) all.push(all.at(-1)!.nextSibling!);
  return all.filter((node) =>
    isMarker(node) ? all.includes(otherMarkerOf(node)!) : !node.del || !marks.has(node.del),
  );
}

function countObjects(lines: readonly ModelTreeNode[][]): number {
  return lines.flat().filter((node) => !TextIdentity.is(node) && canHoldCaret(node)).length;
}

/** Whether a marker belongs to a bookmark, or to a comment without a copy at the other end of the move. */
function belongsToText(node: ModelTreeNode): boolean {
  const range = node instanceof AnchorEndNode ? node.start : node;
  if (CommentRangeIdentity.is(range)) return range.hasComment && !threadCopiesOf(range.comment).length;
  return BookmarkIdentity.is(node) || BookmarkEndIdentity.is(node);
}
