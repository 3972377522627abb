import { type ModelTreeNode, ParagraphIdentity, type RevisionNode } from "@zorvy/zizove";
import { type AreOneText, blockBeside, cutsSentence, isOneProposal, wordsOf } from "./passParagraphMarks.ts";

type Side = "prevSibling" | "nextSibling";

/**
 * To be called before changes are accepted. Whoever writes a paragraph in the empty one that another has begun needs the mark of that: without it, his
 * text would run into the one beside it. Returns the marks that are accepted by this.
 */
export function takeParagraphMarks(accepted: readonly RevisionNode[], areOneText: AreOneText): RevisionNode[] {
  const settled = new Set<RevisionNode | undefined>(accepted);
  const isOpen = ({ ins, del }: ModelTreeNode) => ins !== undefined && !del && !settled.has(ins);
  const wordsIn = (block: ModelTreeNode | undefined) =>
    ParagraphIdentity.is(block) ? wordsOf(block).filter(({ del }) => !del || !settled.has(del)) : [];
  const isNew = (block: ModelTreeNode | undefined) => {
    const words = wordsIn(block);
    return words.some(({ ins }) => settled.has(ins)) && words.every(({ ins }) => ins);
  };

  /** The words of the next paragraph that has any, unless a mark that stays stands between. */
  const wordsFrom = (block: ModelTreeNode | undefined, side: Side): ModelTreeNode[] => {
    const words = wordsIn(block);
    if (words.length || !ParagraphIdentity.is(block)) return words;
    const beside = blockBeside(block, side);
    const mark = side === "nextSibling" ? block.tail : beside?.tail;
    const mayGo = mark && (mark.del ? settled.has(mark.del) : isOpen(mark));
    return mayGo ? wordsFrom(beside, side) : [];
  };
  const isNeeded = (mark: ModelTreeNode) => {
    const above = wordsFrom(mark.parent, "prevSibling");
    const below = wordsFrom(blockBeside(mark.parent!, "nextSibling"), "nextSibling");
    if (!above.length || !below.length || cutsSentence(above.at(-1), below[0], areOneText)) return false;
    return ![...above, ...below].some(({ ins }) => ins && isOneProposal(ins, mark.ins!));
  };

  const blocks = new Set(accepted.map((revision) => revision.getTreeNode()!.parent));
  return [...blocks].flatMap((first) => {
    const above = first && blockBeside(first, "prevSibling");
    if (!isNew(first) || isNew(above)) return [];
    const marks: ModelTreeNode[] = [];
    for (let block = first; isNew(block); block = blockBeside(block!, "nextSibling")) marks.push(block!.tail!);
    // Each of these paragraphs came with one mark, and that may be the one above.
    const wanted = marks.length;
    if (ParagraphIdentity.is(above)) marks.unshift(above.tail!);
    const missing = wanted - marks.filter(({ ins }) => settled.has(ins)).length;
    const open = marks.filter((mark) => isOpen(mark) && isNeeded(mark));
    return open.slice(0, missing).map(({ ins }) => ins!);
  });
}
