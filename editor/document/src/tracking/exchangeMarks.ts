import {
  isReadOnlyStory,
  isSameAuthor,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type RevisionNode,
} from "@zorvy/zizove";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { blockBeside, wordsOf } from "./passParagraphMarks.ts";
import type { Verdict } from "./settleRevisions.ts";

/**
 * To be called before changes are settled. Whoever writes a paragraph behind one that another has inserted or deleted gets the mark of that at the
 * end of his own, while his mark ends the other's. Where just one of them is settled, the marks change places, so that each goes or stays with its text.
 * Of texts that were begun behind older words, as `continuing` says, each paragraph came with the mark above: there, marks change places with what others
 * have written before one.
 */
export function exchangeMarks(
  settled: Set<RevisionNode>,
  verdict: Verdict,
  moved: ReadonlySet<RevisionNode>,
  continuing: ReadonlySet<RevisionNode>,
): void {
  const isSettled = (revision: RevisionNode | undefined) => revision !== undefined && settled.has(revision);
  for (const revision of [...settled]) {
    const mark = revision.getTreeNode();
    if (
      !ParagraphGlyphIdentity.is(mark) ||
      isReadOnlyStory(mark) ||
      !mark.isParagraphSplitter() ||
      !settled.has(revision)
    )
      continue;
    const goes = revision === (verdict === "reject" ? mark.ins : mark.del);
    const above = goes ? mark : verdict === "accept" ? paragraphBeside(mark.parent!, "prevSibling")?.tail : undefined;
    const end = above?.ins && continuing.has(above.ins) ? endBefore(above) : undefined;
    if (end && isSettled(above!.ins) === goes && isSettled(end.ins) !== goes) {
      if (!moved.has(above!.ins!) && !moved.has(end.ins!)) exchange(above!, end, settled);
      continue;
    }
    const last = goes ? mark : verdict === "accept" && revision === mark.ins ? lastBehind(mark) : undefined;
    const first = last && firstBefore(last);
    if (!first || (!goes && first !== mark) || isSettled(first.ins) === goes) continue;
    const proposal = (last.ins ?? last.del)!;
    if (isSettled(proposal) !== goes || moved.has(proposal) || moved.has(first.ins!) || continuing.has(proposal))
      continue;
    if (goes && !wordsOf(first.parent!).some(({ ins, del }) => isSettled(ins) || isSettled(del))) continue;
    // Right behind his mark, what he has corrected there would be a part of his text.
    const next = goes ? undefined : wordsOf(paragraphBeside(first.parent!, "nextSibling")!)[0];
    if ([next?.ins, next?.del].some((other) => isSameAuthor(other?.author, proposal.author))) continue;
    exchange(first, last, settled);
  }
}

/** The mark that ends what somebody has written behind another's paragraph, if his first mark ends that. */
function lastBehind(first: ModelTreeNode): ModelTreeNode | undefined {
  if (!endsOthersWords(first)) return undefined;
  const { author } = first.ins!;
  let block = paragraphBeside(first.parent!, "nextSibling");
  while (block && isSameAuthor(block.tail!.ins?.author, author)) block = paragraphBeside(block, "nextSibling");
  return block?.tail;
}

/** The mark that ends what others have written between an inserted mark and the paragraph that came with it. */
function endBefore(first: ModelTreeNode): ModelTreeNode | undefined {
  let last: ModelTreeNode | undefined;
  for (let block = first.parent; (block = paragraphBeside(block!, "nextSibling")); last = block.tail) {
    const words = wordsOf(block);
    if (isSameAuthor(words[0]?.ins?.author, first.ins!.author)) return words.every(({ ins }) => ins) ? last : undefined;
    const { ins, del } = block.tail!;
    if (!ins || del || !words.every((word) => isSameAuthor(word.ins?.author, ins.author))) return undefined;
  }
  return undefined;
}

/** Whether somebody has put an inserted mark behind words that he has neither written nor deleted, or behind empty paragraphs that he has begun there. */
export function endsOthersWords({ ins, parent }: ModelTreeNode): boolean {
  const isOwn = (revision: RevisionNode | undefined) => isSameAuthor(revision?.author, ins!.author);
  const words = wordsOf(parent!);
  if (words.length) return !words.every((node) => isOwn(node.ins ?? node.del));
  const above = paragraphBeside(parent!, "prevSibling")?.tail;
  return isOwn(above?.ins) && endsOthersWords(above!);
}

/**
 * The mark that others have put behind the text to which the given one belongs, if they have written what stands between, or have parted that text and
 * written in the rest of it.
 */
function firstBefore(last: ModelTreeNode): ModelTreeNode | undefined {
  const kind = last.ins ? "ins" : "del";
  const author = last[kind]?.author;
  const isOwn = (node: ModelTreeNode) => isSameAuthor(node[kind]?.author, author);
  let block = author && last.parent;
  let words = block ? wordsOf(block) : [];
  const isMixed = words.some(isOwn);
  while (block && words.every((node) => node.ins || isOwn(node)) && !(isMixed && words.every(isOwn))) {
    block = paragraphBeside(block, "prevSibling");
    const mark = block?.tail;
    if (!mark?.ins || mark.del || isSameAuthor(mark.ins.author, author)) return undefined;
    words = wordsOf(block!);
    if (isMixed ? words.length && words.every(isOwn) : words.some(isOwn))
      return words.every((node) => node.ins || node[kind]) ? mark : undefined;
  }
  return undefined;
}

/** Lets two marks change places, with what has been proposed about them. */
export function exchange(first: ModelTreeNode, last: ModelTreeNode, settled = new Set<RevisionNode>()): void {
  const changes = [first, last].flatMap((mark) =>
    (["ins", "del"] as const).flatMap((kind) => {
      const revision = mark[kind];
      if (!revision) return [];
      const { id, author, date, unsupported } = revision;
      const wasSettled = settled.delete(revision);
      trackingSwitch.plain.setNodeAsProperty(mark, undefined, [kind]);
      return { place: mark === first ? last : first, kind, wasSettled, data: { id, author, date, unsupported } };
    }),
  );
  for (const { place, kind, wasSettled, data } of changes) {
    trackingSwitch.plain.setNodeAsProperty(place, data, [kind]);
    if (wasSettled) settled.add(place[kind]!);
  }
}

export function paragraphBeside(
  paragraph: ModelTreeNode,
  side: "prevSibling" | "nextSibling",
): ModelTreeNode | undefined {
  const block = blockBeside(paragraph, side);
  return ParagraphIdentity.is(block) ? block : undefined;
}
