import {
  isSameAuthor,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type RevisionNode,
  TextIdentity,
} from "@zorvy/zizove";
import { paragraphBeside } from "../tracking/exchangeMarks.ts";
import { wordsOf } from "../tracking/passParagraphMarks.ts";
import { nodesBeside, takesRoom } from "./groups/groupingRules.ts";
import type { RevisionGroup } from "./groups/RevisionGroup.ts";
import { revisionGroups } from "./groups/RevisionGroups.ts";
import { kindOf, revisionsOn } from "./groups/revisionsOn.ts";
import { type Half, nodesOf } from "./revisionHalves.ts";

/** Behind a shorter word, the dot may belong to that. */
const NEXT_SENTENCE = /[\p{L}\p{N}]{3}[.!?…]\s+\p{Lu}/u;

/**
 * The changes by which others have replaced or parted words of new texts, or of deleted ones: they say nothing without the rest of it. Whoever has
 * replaced all of a text, or has gone on with a sentence or a paragraph of his own, has written something else.
 */
export function changesWithin(texts: Iterable<RevisionGroup>, half: Half): Set<RevisionGroup> {
  const own = [...texts].filter(({ isMove }) => !isMove);
  return new Set(half === "ins" ? changesWithinNew(own.filter(hasWordsLeft)) : own.flatMap(changesWithinDeleted));
}

function changesWithinNew(texts: readonly RevisionGroup[]): RevisionGroup[] {
  const found = new Set(texts);
  for (const text of found) {
    const written = new Set(nodesOf(text, "ins"));
    for (const revision of new Set([...written].flatMap(({ del, parent }) => [del, parent!.tail!.ins]))) {
      const change = revision && revisionGroups.groupOf(revision);
      if (change && !found.has(change) && isWithin(change, written)) found.add(change);
    }
  }
  return [...found].slice(texts.length);
}

function hasWordsLeft(text: RevisionGroup): boolean {
  return nodesOf(text, "ins").some((node) => !node.del && hasLetters(node));
}

function hasLetters(node: ModelTreeNode): boolean {
  return TextIdentity.is(node) && /[\p{L}\p{N}]/u.test(node.value);
}

/** Whether a change does nothing but replace some words by others, or part them. */
function isWithin(change: RevisionGroup, words: ReadonlySet<ModelTreeNode>): boolean {
  const isMeant = (revision: RevisionNode) => {
    const node = revision.getTreeNode()!;
    if (kindOf(revision) === "del") return words.has(node);
    return kindOf(revision) === "change" || TextIdentity.is(node) || parts(node, words);
  };
  return change.revisions.every(isMeant) && !goesOn(nodesOf(change, "ins"));
}

/** Whether a mark does nothing but part some words. */
function parts(node: ModelTreeNode, words: ReadonlySet<ModelTreeNode>): boolean {
  return (
    ParagraphGlyphIdentity.is(node) &&
    nodesBeside(node)
      .filter(takesRoom)
      .every((beside) => words.has(beside))
  );
}

function goesOn(written: readonly ModelTreeNode[]): boolean {
  return NEXT_SENTENCE.test(written.map((node) => (TextIdentity.is(node) ? node.value : "")).join(""));
}

function changesWithinDeleted(text: RevisionGroup): RevisionGroup[] {
  const gone = new Set(nodesOf(text, "del"));
  const blocks = [...gone].filter(ParagraphGlyphIdentity.is).flatMap(({ parent }) => {
    const next = paragraphBeside(parent!, "nextSibling");
    return next ? [parent!, next] : [parent!];
  });
  const revisions = [...gone, ...[...new Set(blocks)].flatMap(wordsOf)].flatMap(revisionsOn);
  const changes = new Set(revisions.flatMap((revision) => revisionGroups.groupOf(revision) ?? []));
  return [...changes].filter((change) => change !== text && !change.isMove && isStruckWithin(change, gone));
}

/**
 * Whether somebody has struck out words of a text that another has deleted. They stand in a paragraph of which nothing is left, or what he has written
 * in their place is deleted with what stands beside it.
 */
function isStruckWithin(change: RevisionGroup, gone: ReadonlySet<ModelTreeNode>): boolean {
  const isOfText = (revision: RevisionNode) => {
    const node = revision.getTreeNode()!;
    if (kindOf(revision) === "change") return true;
    return ParagraphIdentity.is(node.parent) && (!ParagraphGlyphIdentity.is(node) || parts(node, gone));
  };
  if (!change.kinds.has("del") || !change.revisions.every(isOfText)) return false;
  const [struck, written] = [nodesOf(change, "del"), nodesOf(change, "ins")];
  const nodes = [...struck, ...written];
  const isGone = (node: ModelTreeNode) => gone.has(node);
  const isOthers = (word: ModelTreeNode) =>
    isGone(word) && hasLetters(word) && !isSameAuthor(word.ins?.author, change.firstRevision.author);
  const isOfClause = ({ parent }: ModelTreeNode) => {
    const words = wordsOf(parent!);
    const ends = [parent!, paragraphBeside(parent!, "prevSibling")].flatMap((block) => block?.tail ?? []);
    return ends.some(isGone) && words.every(({ ins, del }) => ins || del) && words.some(isOthers);
  };
  if (nodes.every(isOfClause)) return true;
  const beside = [struck[0]!, written.at(-1) ?? struck[0]!]
    .flatMap(nodesBeside)
    .filter((node) => takesRoom(node) && !nodes.includes(node));
  const isReplaced = written.length > 0 && written.every(isGone);
  return isReplaced && beside.some(isGone) && beside.every((node) => isGone(node) || ParagraphGlyphIdentity.is(node));
}

/** What somebody has written in place of words, unless he has gone on with something else. */
export function replacementsIn(change: RevisionGroup): ModelTreeNode[] {
  const written = nodesOf(change, "ins");
  return written.every(TextIdentity.is) && !goesOn(written) ? written : [];
}

/** The new texts, or the deleted ones, in whose paragraphs some changes stand, or right beside these. */
export function textsAround(changes: Iterable<RevisionNode>, half: Half): RevisionGroup[] {
  const nodes = Array.from(changes, (revision) => revision.getTreeNode()!);
  const blocks = [...new Set(nodes.map(({ parent }) => parent))].filter(ParagraphIdentity.is);
  const around = blocks.flatMap((block) => {
    const { head, tail } = block;
    return [...wordsOf(block), tail!, ...nodesBeside(head!), ...nodesBeside(tail!)];
  });
  const texts = new Set(around.flatMap((node) => (node[half] && revisionGroups.groupOf(node[half])) ?? []));
  return [...texts].filter(({ isMove }) => !isMove);
}
