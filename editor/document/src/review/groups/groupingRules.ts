import { compareStructural } from "@zorvy/signals";
import {
  AnchorEndNode,
  type ChangeRevisionNode,
  ComplexFieldHyperlinkIdentity,
  compareNodes,
  type DocumentNode,
  FieldLockNode,
  findAncestor,
  isHeaderFooterNode,
  isSameAuthor,
  isShownRaw,
  type ModelTreeNode,
  nodesBetween,
  onlyMarksPlace,
  PageNumberIdentity,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type RevisionNode,
  TableCellIdentity,
  TableIdentity,
} from "@zorvy/zizove";
import { moveOf } from "../../tracking/newRevision.ts";
import { isTablePart } from "../../tracking/RevisionCommands.ts";
import { textBeside } from "../../tracking/replacedWords.ts";
import { companionsOf } from "../../tracking/settleRevisions.ts";
import { kindOf, revisionsIn, revisionsOn } from "./revisionsOn.ts";

/**
 * What makes revisions one change for the reader. Each rule works both ways, so a group is the same from whichever of its
 * revisions it is gathered. Revisions of different authors never belong together.
 */

/** Something in which all revisions of a sort are one change, however far apart: a table, a link, a table of contents. */
interface Scope {
  readonly owner: ModelTreeNode;
  readonly sort: string;
}

/** A revision and all that the rules connect with it, in no order. */
export function gatherRevisions(first: RevisionNode): Set<RevisionNode> {
  const found = new Set([first]);
  const searched: Scope[] = [];
  for (const revision of found) {
    const scope = scopeOf(revision);
    const isNew = scope && !searched.some((other) => isSameScope(scope, other));
    if (isNew) searched.push(scope);
    const beside = neighboursOf(revision).filter(
      (other) => isInSameMove(revision, other) && !isPartedByTime(revision, other),
    );
    for (const other of [...beside, ...(isNew ? revisionsOfScope(scope) : [])])
      if (isSameAuthor(first.author, other.author)) found.add(other);
  }
  return found;
}

/** Whether two changes belong to the same half of a move, or to none. */
function isInSameMove(a: RevisionNode, b: RevisionNode): boolean {
  return moveOf(a) === moveOf(b) && (moveOf(a) === undefined || kindOf(a) === kindOf(b));
}

/**
 * Whoever deletes words that were inserted earlier answers that insertion, also when both are called "User". So the earlier
 * changes around such words are one change, and those since the deletion are another. With names of their own, they are anyway.
 */
export function isPartedByTime(a: RevisionNode, b: RevisionNode): boolean {
  return isOnOtherSide(a, b) || isOnOtherSide(b, a);
}

function isOnOtherSide(revision: RevisionNode, { date }: RevisionNode): boolean {
  if (!date || kindOf(revision) === "change") return false;
  const { ins, del } = revision.getTreeNode()!;
  const answeredAt = dateOfAnswer({ ins, del });
  if (answeredAt) return date < answeredAt === (revision === del);
  // Others have answered the earlier change by what is deleted here.
  if (revision === del && ins?.date && date < ins.date && del.date && ins.date <= del.date) return true;
  const replacedAt = revision.date && date < revision.date ? dateOfReplacement(revision) : undefined;
  return replacedAt !== undefined && date < replacedAt;
}

/** When somebody has deleted words that he had inserted earlier. */
function dateOfAnswer({ ins, del }: Pick<ModelTreeNode, "ins" | "del">): string | undefined {
  const isAnswer = ins?.date && del?.date && ins.date < del.date && isSameAuthor(ins.author, del.author);
  return isAnswer ? del.date : undefined;
}

/** The same for what he has written in their place, which may be several texts. */
function dateOfReplacement(revision: RevisionNode): string | undefined {
  const node = revision.getTreeNode()!;
  if (revision !== node.ins || node.del) return undefined;
  const isOfIt = ({ ins, del }: ModelTreeNode) =>
    ins?.date === revision.date && !del && isSameAuthor(ins?.author, revision.author);
  let struck = textBeside(node, "prevSibling");
  while (struck && isOfIt(struck)) struck = textBeside(struck, "prevSibling");
  const answeredAt = struck && isSameAuthor(struck.del?.author, revision.author) ? dateOfAnswer(struck) : undefined;
  return answeredAt && revision.date && revision.date >= answeredAt ? answeredAt : undefined;
}

export function neighboursOf(revision: RevisionNode): RevisionNode[] {
  const node = revision.getTreeNode()!;
  if (kindOf(revision) === "change") {
    const { diff } = revision as ChangeRevisionNode;
    const alike = nodesBeside(node)
      .flatMap(revisionsOn)
      .filter((other) => compareStructural((other as ChangeRevisionNode).diff, diff));
    return [...alike, ...marksAround(node).flatMap(({ ins }) => ins ?? [])];
  }
  const written = isTablePart(node) ? [] : [node, ...nodesBeside(node), ...companionsOf(node)];
  // The formatting of a paragraph that was just made is a part of making it.
  const made = kindOf(revision) === "ins" && ParagraphGlyphIdentity.is(node) ? paragraphsAround(node) : [];
  return [
    ...[...written, ...otherHalfOf(revision)].flatMap(revisionsOn).filter((other) => kindOf(other) !== "change"),
    ...made.flatMap((paragraph) => [paragraph, paragraph.tail!].flatMap(revisionsOn)).filter(isChange),
  ];
}

/**
 * The words that somebody has struck out, or those that he has written instead, where others have replaced the same ones and theirs stand in between.
 * What was inserted together with the struck words is no replacement of them.
 */
function otherHalfOf(revision: RevisionNode): ModelTreeNode[] {
  const [kind, other, side] =
    kindOf(revision) === "del" ? (["del", "ins", "nextSibling"] as const) : (["ins", "del", "prevSibling"] as const);
  const isOwn = (mark: RevisionNode | undefined) => isSameAuthor(mark?.author, revision.author);
  const node = revision.getTreeNode()!;
  const between: ModelTreeNode[] = [];
  let text = textBeside(node, side);
  for (; text?.ins && !isOwn(text[other]) && !isOwn(text[kind]); text = textBeside(text, side)) between.push(text);
  if (!text || !isOwn(text[other])) return [];
  const struck = kind === "del" ? node : text;
  return between.some(({ ins }) => isSameAuthor(ins?.author, struck.ins?.author)) ? [] : [text];
}

/** All whose changes may belong together only as long as a text is what it is: what was inserted around it, and the next texts on either side. */
export function textsAround(node: ModelTreeNode): ModelTreeNode[] {
  const around: ModelTreeNode[] = [];
  for (const side of ["prevSibling", "nextSibling"] as const) {
    let text = textBeside(node, side);
    for (; text?.ins; text = textBeside(text, side)) around.push(text);
    if (text) around.push(text);
  }
  return around;
}

/** The paragraphs beside a paragraph. Beside what stands in one, all up to the first thing that takes room, on either side. */
export function nodesBeside(node: ModelTreeNode): ModelTreeNode[] {
  if (ParagraphIdentity.is(node)) return [node.prevSibling, node.nextSibling].filter(ParagraphIdentity.is);
  const beside: ModelTreeNode[] = [];
  for (const side of ParagraphIdentity.is(node.parent) ? (["prevSibling", "nextSibling"] as const) : []) {
    for (let next = stepFrom(node, side); next; next = stepFrom(next, side)) {
      beside.push(next);
      if (takesRoom(next)) break;
    }
  }
  return beside;
}

/**
 * Others write into a text that somebody has inserted or deleted, which parts it in pieces. Returns the beginning of the piece behind the one
 * that ends with a revision, if nothing but their changes stands between, and each of these may.
 */
export function nextPieceAfter(
  last: RevisionNode,
  mayPart: (proposal: RevisionNode) => boolean = () => true,
): RevisionNode | undefined {
  const kind = kindOf(last);
  let node = last.getTreeNode();
  if (kind === "change" || !ParagraphIdentity.is(node?.parent)) return undefined;
  while ((node = stepFrom(node, "nextSibling"))) {
    const revision = node[kind];
    if (revision && isSameAuthor(revision.author, last.author) && isInSameMove(revision, last)) return revision;
    const proposal = node.ins ?? (kind === "del" ? node.del : undefined);
    if (takesRoom(node) && (!proposal || !mayPart(proposal))) return undefined;
  }
  return undefined;
}

/** Whether what others propose was there already when somebody inserted or deleted the words on both its sides, so that he has done that twice. */
export function wentAround(revision: RevisionNode, proposal: RevisionNode): boolean {
  const { date } = revision;
  const { ins, del } = proposal.getTreeNode()!;
  // What is moved takes along what others have proposed in it.
  if (!date || moveOf(revision)) return false;
  const wasStruck = kindOf(revision) === "del" && del && !(del.date && del.date > date);
  return !wasStruck && (!ins || (ins.date !== undefined && ins.date < date));
}

/** Whether something stands there for the reader. */
export function takesRoom(node: ModelTreeNode): boolean {
  return node.length > 0 || ParagraphGlyphIdentity.is(node) || isShownRaw(node);
}

function stepFrom(node: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode | undefined {
  if (node[side]) return node[side];
  let block = node.parent![side];
  while (onlyMarksPlace(block)) block = block![side];
  return ParagraphIdentity.is(block) ? block[side === "nextSibling" ? "head" : "tail"] : undefined;
}

/** For a paragraph or its mark, the marks with which the paragraph begins and ends. */
function marksAround(node: ModelTreeNode): ModelTreeNode[] {
  const paragraph = ParagraphGlyphIdentity.is(node) ? node.parent : node;
  if (!ParagraphIdentity.is(paragraph)) return [];
  return [paragraph.prevSibling, paragraph].filter(ParagraphIdentity.is).map(({ tail }) => tail!);
}

function paragraphsAround({ parent }: ModelTreeNode): ModelTreeNode[] {
  return [parent, parent!.nextSibling].filter(ParagraphIdentity.is);
}

export function scopeOf(revision: RevisionNode): Scope | undefined {
  const node = revision.getTreeNode()!;
  return contentsScope(node) ?? tableScope(revision, node) ?? linkScope(revision, node) ?? pageNumberScope(node);
}

function contentsScope(node: ModelTreeNode): Scope | undefined {
  for (const contents of (node.root as DocumentNode).tocs as Iterable<FieldLockNode>) {
    if (!contents.isAlive || contents.closestRoot !== node.closestRoot) continue;
    const isInside = compareNodes(contents, node, true) <= 0 && compareNodes(node, contents.end, true) <= 0;
    if (isInside) return { owner: contents, sort: "contents" };
  }
  return undefined;
}

/** The text of a row or a column that is inserted or deleted goes with that. */
function tableScope(revision: RevisionNode, node: ModelTreeNode): Scope | undefined {
  const kind = kindOf(revision);
  let part = isTablePart(node) ? node : undefined;
  for (let above = node.parent; above && kind !== "change"; above = above.parent) {
    if (isTablePart(above) && isSameAuthor(above[kind]?.author, revision.author)) part = above;
  }
  if (!part) return undefined;
  const sort = kind === "change" ? "formatting" : `${TableCellIdentity.is(part) ? "column" : "row"}:${kind}`;
  return { owner: findAncestor(part, TableIdentity.is)!, sort };
}

/** Of formatting, only the style by which its words look like a link belongs to a link. */
function linkScope(revision: RevisionNode, node: ModelTreeNode): Scope | undefined {
  const { diff } = revision as ChangeRevisionNode;
  if (!ParagraphIdentity.is(node.parent) || (diff?.rPr && !("styleId" in diff.rPr))) return undefined;
  for (let before: ModelTreeNode | undefined = node; before; before = before.prevSibling) {
    const start = before instanceof AnchorEndNode ? before.start : before;
    if (!ComplexFieldHyperlinkIdentity.is(start) || !start.isAlive) continue;
    return before === start || before === node ? { owner: start, sort: "link" } : undefined;
  }
  return undefined;
}

/** The number of a page comes into its header or footer together with its alignment. */
function pageNumberScope(node: ModelTreeNode): Scope | undefined {
  const paragraph = isHeaderFooterNode(node.closestRoot) ? findAncestor(node, ParagraphIdentity.is) : undefined;
  const isNumbered = [...(paragraph?.stableChildren ?? [])].some((child) => PageNumberIdentity.is(child) && child.ins);
  return isNumbered ? { owner: paragraph!, sort: "page number" } : undefined;
}

export function revisionsOfScope(scope: Scope): RevisionNode[] {
  return revisionsUnder(scope.owner).filter((revision) => isSameScope(scope, scopeOf(revision)));
}

/** A long table isn't walked: only its changed parts are. */
function revisionsUnder(owner: ModelTreeNode): RevisionNode[] {
  if (owner instanceof FieldLockNode) return [owner, ...nodesBetween(owner, owner.end), owner.end].flatMap(revisionsOn);
  if (!TableIdentity.is(owner)) return revisionsIn(owner);
  const ofParts = [...(owner.root.revisions!.tableRevisions.getAll(owner) ?? [])];
  return ofParts.flatMap((revision) => (isChange(revision) ? revision : revisionsIn(revision.getTreeNode()!)));
}

function isSameScope(a: Scope, b: Scope | undefined): boolean {
  return a.owner === b?.owner && a.sort === b.sort;
}

function isChange(revision: RevisionNode): boolean {
  return kindOf(revision) === "change";
}
