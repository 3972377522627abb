import {
  isSameAuthor,
  MOVED_AT,
  type ModelTreeNode,
  onlyMarksPlace,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  RevisionNode,
  TextIdentity,
} from "@zorvy/zizove";
import { holdsWords } from "../editing/keptWords.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { moveOf } from "./newRevision.ts";
import type { Verdict } from "./settleRevisions.ts";

/** Whether two changes are pieces of one. */
export type AreOneText = (one: RevisionNode, other: RevisionNode) => boolean;

/** The letters on both sides of a mark that has cut a sentence or a word in two. */
const WITHIN_SENTENCE = /^(\s.|[\p{L}\p{N}][\p{Ll}\p{N}])$/u;

/** What is left in a paragraph: just what somebody has proposed in a text that goes, or anything else. */
type Rest = RevisionNode | "text";

interface PartingMark {
  readonly mark: ModelTreeNode;
  /** Those beside it. */
  readonly proposals: readonly RevisionNode[];
  /** The one that needs it. */
  readonly owner: RevisionNode;
}

/**
 * To be called before changes are settled. What somebody has written in another's paragraph would run into the one beside it when the other's text
 * goes. So the mark between the two stays, and belongs to his proposal from then on, unless it has only cut a text of his in two. Returns the changes
 * of marks that are settled by this.
 */
export function passParagraphMarks(
  revisions: readonly RevisionNode[],
  verdict: Verdict,
  moved: ReadonlySet<RevisionNode>,
  areOneText: AreOneText,
): RevisionNode[] {
  const kind = verdict === "reject" ? "ins" : "del";
  const settled = new Set(revisions);
  return findPartingMarks(revisions, kind, moved, areOneText).flatMap(({ mark, owner }) => {
    const passed = [mark.ins, mark.del].flatMap((revision) => (revision && settled.has(revision) ? revision : []));
    const { author, date, unsupported } = owner;
    const { __page, [MOVED_AT]: move } = unsupported;
    const ins = { id: RevisionNode.newId(), author, date, unsupported: { __page, ...(move && { [MOVED_AT]: move }) } };
    if (kind === "del") trackingSwitch.plain.setNodeAsProperty(mark, undefined, ["del"]);
    trackingSwitch.plain.setNodeAsProperty(mark, ins, ["ins"]);
    return passed;
  });
}

/** The marks between what others have written in a text and what stands beside that, if the text goes, be it as rejected or as deleted. */
export function findPartingMarks(
  revisions: readonly RevisionNode[],
  kind: "ins" | "del",
  moved: ReadonlySet<RevisionNode>,
  areOneText: AreOneText,
): PartingMark[] {
  const settled = new Set<RevisionNode | undefined>(revisions);
  const goes = (node: ModelTreeNode) => node[kind] !== undefined && settled.has(node[kind]);
  const isLeft = ({ ins, del }: ModelTreeNode) => (ins && !settled.has(ins)) || (kind === "del" && del);
  const restOf = (block: ModelTreeNode | undefined): Rest | undefined => {
    if (!ParagraphIdentity.is(block)) return "text";
    const content = wordsOf(block);
    const left = content.filter((node) => !goes(node));
    if (!left.length) return content.length || goes(block.tail!) ? undefined : "text";
    // Whoever deletes the mark before a new paragraph wants that in one with the text above.
    const isProposed = (kind === "ins" || left.length < content.length) && left.every(isLeft);
    return (isProposed && left.find(({ ins }) => ins)?.ins) || "text";
  };

  const cutsText = (mark: ModelTreeNode, next: ModelTreeNode | undefined) => {
    const [above, below] = [mark.parent, next].map((block) => (ParagraphIdentity.is(block) ? wordsOf(block) : []));
    if (![...above!, ...below!].some(goes)) return cutsSentence(above!.at(-1), below![0], areOneText);
    const one = above!.findLast((node) => !goes(node))?.ins;
    const other = below!.find((node) => !goes(node))?.ins;
    // Where only what is left stands beside the mark, that was parted by its own author.
    const isWithin = one !== above!.at(-1)?.ins || other !== below![0]?.ins;
    return isWithin && one !== undefined && other !== undefined && areOneText(one, other);
  };
  // The line that was only begun for a text goes with its mark.
  const isLeftOver = (above: ModelTreeNode, below: ModelTreeNode | undefined) =>
    ParagraphIdentity.is(below) && !wordsOf(below).length && !wordsOf(above).some(goes);

  const found: PartingMark[] = [];
  const parted = new Set<Rest>();
  const part = (mark: ModelTreeNode, sides: readonly Rest[]) => {
    const proposals = sides.filter((rest) => rest instanceof RevisionNode);
    const owner = proposals.find((proposal) => !parted.has(proposal)) ?? proposals[0];
    if (!owner || isOneProposal(owner, mark[kind]!)) return;
    parted.add(owner);
    found.push({ mark, owner, proposals });
  };

  const marks = new Set<ModelTreeNode | undefined>(
    revisions
      .map((revision) => revision.getTreeNode()!)
      .filter((node) => ParagraphGlyphIdentity.is(node) && node.isParagraphSplitter() && goes(node))
      .filter((mark) => !moved.has(mark[kind]!)),
  );
  for (const start of marks) {
    if (marks.has(blockBeside(start!.parent!, "prevSibling")?.tail)) continue;
    let before = restOf(start!.parent);
    // The one that ends the paragraph in which that is left.
    let first = start!;
    for (let mark = start; mark && marks.has(mark); ) {
      const next = blockBeside(mark.parent!, "nextSibling");
      const behind = restOf(next);
      mark = next?.tail;
      if (!behind) continue;
      if (before && !cutsText(first, next) && !isLeftOver(first.parent!, next)) part(first, [before, behind]);
      before = behind;
      first = mark!;
    }
  }
  return found;
}

/** Whether two changes are by one author, who hasn't made one of them by moving something. */
function isOneProposal(one: RevisionNode, other: RevisionNode): boolean {
  return isSameAuthor(one.author, other.author) && moveOf(one) === moveOf(other);
}

/** Whether a mark that stands between two words was put into a sentence. */
function cutsSentence(
  above: ModelTreeNode | undefined,
  below: ModelTreeNode | undefined,
  areOneText: AreOneText,
): boolean {
  if (!TextIdentity.is(above) || !TextIdentity.is(below)) return false;
  if (/^\s/.test(below.value)) return true;
  const isOneText = above.ins !== undefined && below.ins !== undefined && areOneText(above.ins, below.ins);
  return isOneText && WITHIN_SENTENCE.test(`${above.value.at(-1)}${below.value[0]}`);
}

/** All in a paragraph that takes room, whoever has proposed or deleted it. */
export function wordsOf(paragraph: ModelTreeNode): ModelTreeNode[] {
  return [...paragraph.stableChildren].filter((node) => holdsWords(node, () => true));
}

export function blockBeside(block: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode | undefined {
  let beside = block[side];
  while (onlyMarksPlace(beside)) beside = beside![side];
  return beside;
}
