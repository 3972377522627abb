import {
  AnchorEndNode,
  BookmarkEndIdentity,
  BookmarkIdentity,
  CommentRangeIdentity,
  isReadOnlyStory,
  isSameAuthor,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type Range,
  type RevisionNode,
  type Snapshot,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { copiesOf } from "../editing/leftThreads.ts";
import { isClosedField, isMark, partnerOf } from "../editing/pairs.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, behind, cursorAt, offsetOf } from "../places/places.ts";
import { leavesIn } from "../places/selectedNodes.ts";
import { cloneForRevisionMove } from "../tracking/cloneForRevisionMove.ts";
import { exchangeMarks } from "../tracking/exchangeMarks.ts";
import { changesOfMoves, moveOf } from "../tracking/newRevision.ts";
import { type AreOneText, passParagraphMarks, wordsOf } from "../tracking/passParagraphMarks.ts";
import { isTablePart } from "../tracking/RevisionCommands.ts";
import { isOneWord, passStruckWords, type Side, takeStruckWords, textBeside } from "../tracking/replacedWords.ts";
import { settleAllRevisions, settleRevisions, type Verdict } from "../tracking/settleRevisions.ts";
import { deleteRange } from "../typing/deleteRange.ts";
import { nodesBeside, takesRoom } from "./groups/groupingRules.ts";
import { moveKeyOf, RevisionGroup } from "./groups/RevisionGroup.ts";
import { inOrder, revisionGroups } from "./groups/RevisionGroups.ts";
import { kindOf } from "./groups/revisionsOn.ts";
import { dataOf, type Half, nodesOf, renewed, setRevision } from "./revisionHalves.ts";
import { keepParagraphs, passToTexts, type SettledWithin, settleWithin } from "./settleWithin.ts";

/** What others have put among the words of a half. Places are counted in characters of the moved text. */
interface Addition {
  readonly node: ModelTreeNode;
  readonly offset: number;
  /** How many moved things without words stand before it. */
  readonly rank: number;
  /** Nothing that was moved stands before it in its paragraph. */
  readonly isFirst: boolean;
}

/** A part of the moved text that others have deleted. */
interface Deletion {
  readonly node: ModelTreeNode;
  readonly start: number;
  readonly end: number;
  /** How many moved things without words stand before it. */
  readonly rank: number;
}

/** A text, or something without words, that was moved. */
interface MovedPart {
  readonly node: ModelTreeNode;
  readonly before: ModelTreeNode;
  readonly start: number;
  readonly end: number;
  /** How many things without words stand before it. */
  readonly rank: number;
}

/** What has to be settled along with some changes, and what is left to do then. */
interface Step {
  readonly along: readonly RevisionNode[];
  finish(): void;
}

/**
 * Settles changes, within a command. What others propose in a moved text belongs to that wherever it stands: it goes along when the move is
 * settled, and what comes of it before is moved, too. Returns how many changes are left.
 */
export function settleWithMoves(revisions: readonly RevisionNode[], verdict: Verdict): number {
  const { groups } = revisionGroups;
  const moves = groups.filter(isOfWords);
  const within = settleWithin(revisions, verdict);
  const settled = withReplaced(within, verdict, groups, new Set(moves.flatMap((move) => move.revisions)));
  const countSettled = (move: RevisionGroup) => move.revisions.filter((revision) => settled.has(revision)).length;
  const open = moves.filter((move) => !countSettled(move));
  const whole = moves.filter((move) => countSettled(move) === move.revisions.length);
  // Before anything is carried over: a half of another move may be among that.
  const steps = open.flatMap(
    (move) => takeIn(move, "ins", settled, verdict) ?? takeIn(move, "del", settled, verdict) ?? [],
  );
  for (const change of looksWith(whole)) settled.add(change);
  for (const move of whole) steps.push(carryOver(move, settled, verdict));
  const left = settleSteps(settled, steps, verdict);
  passToTexts(within);
  return left;
}

/** Accepts or rejects all changes of the document. Bookmarks and comments go along to where the words are then. */
export function settleAllWithMoves(verdict: Verdict): number {
  const all = Array.from(commandManager.document.revisions.revisions, ([, revision]) => revision);
  const moves = revisionGroups.groups.filter(isOfWords);
  const areOneText = areInOneOf(revisionGroups.groups);
  const within = settleWithin(all, verdict);
  if (verdict === "accept") keepParagraphs(within, new Set(moves.flatMap((move) => move.revisions)), areOneText);
  const steps = moves.map((move) => carryOver(move, within.settled, verdict));
  const left = settleAllRevisions(verdict)!;
  for (const step of steps) step.finish();
  return left;
}

/** Ends a move, within a command, if its words stand beside their old place again. */
export function endMoveIfBack(move: string): void {
  const marks = inOrder(changesOfMoves([move]));
  const halves = (["del", "ins"] as const).map((half) => marks.filter((revision) => kindOf(revision) === half));
  const [old, now] = halves as [RevisionNode[], RevisionNode[]];
  if (!old.length || !now.length || moveKeyOf(old) === undefined || moveKeyOf(old) !== moveKeyOf(now)) return;
  const isNext = (before: RevisionNode[], behind: RevisionNode[]) =>
    nodesBeside(before.at(-1)!.getTreeNode()!).includes(behind[0]!.getTreeNode()!);
  if (!isNext(old, now) && !isNext(now, old)) return;
  const group = new RevisionGroup("", [...old, ...now], true);
  const settled = new Set(group.revisions);
  if (isOfWords(group)) settleSteps(settled, [carryOver(group, settled, "accept")], "accept");
}

/**
 * To be called within a command, before something is written in place of a range. If all of that is moved words in their old place, selects them
 * where they stand now. If only one of its ends lies among such words, selects the rest. Returns whether it was either.
 */
export function leaveOldPlace(range: Range): boolean {
  const leaves = range.isCaret ? [] : [...leavesIn(range)].filter(takesRoom);
  const [move, other] = [leaves[0], leaves.at(-1)].map((leaf) => leaf && moveFrom(leaf));
  if (move && move === other) selectMoved(range, move);
  else if (move || other) selectBeside(range, leaves);
  return Boolean(move ?? other);
}

/** The move that has taken a node away from where it stands. */
export function moveFrom({ del }: ModelTreeNode): RevisionGroup | undefined {
  const move = del && revisionGroups.groupOf(del);
  return move && isOfWords(move) ? move : undefined;
}

function selectMoved(range: Range, move: RevisionGroup): void {
  const words = new MovedWords(nodesOf(move, "ins"));
  const nodes = new MovedWords(nodesOf(move, "del")).partsIn(range).flatMap((part) => words.partsLike(part));
  if (!nodes.length) return;
  // What somebody has written among them there goes, too.
  deleteRange(range);
  editorSelection.selectBetween(before(nodes[0]!), behind(nodes.at(-1)!));
}

/** The blanks beside the moved words stay. */
function selectBeside({ from, to }: Range, leaves: readonly ModelTreeNode[]): void {
  const left = leaves.filter((leaf) => !moveFrom(leaf));
  const [first, last] = [left[0], left.at(-1)];
  if (!first || !last) return;
  const start = TextIdentity.is(first) ? first.length - first.value.trimStart().length : 0;
  const end = TextIdentity.is(last) ? last.value.trimEnd().length : last.length;
  editorSelection.selectBetween(
    first === leaves[0] ? from : cursorAt(first, start),
    last === leaves.at(-1) ? to : cursorAt(last, end),
  );
}

/** The formatting that paragraphs have got from the words that were moved into them. */
function looksWith(moves: readonly RevisionGroup[]): RevisionNode[] {
  const ids = moves.flatMap(({ revisions }) => revisions.flatMap((revision) => moveOf(revision) ?? []));
  return ids.length ? changesOfMoves(ids).filter((revision) => kindOf(revision) === "change") : [];
}

function settleSteps(settled: ReadonlySet<RevisionNode>, steps: readonly Step[], verdict: Verdict): number {
  const left = settleRevisions([...new Set([...settled, ...steps.flatMap(({ along }) => along)])], verdict)!;
  for (const step of steps) step.finish();
  return left;
}

/** Of words that several have replaced, who strikes them out depends on whose proposal is left. So does whose paragraph these stand in. */
function withReplaced(
  within: SettledWithin,
  verdict: Verdict,
  groups: readonly RevisionGroup[],
  moved: ReadonlySet<RevisionNode>,
): Set<RevisionNode> {
  const { settled } = within;
  const areOneText = areInOneOf(groups);
  exchangeMarks(settled, verdict, moved, new Set(groups.filter(isContinuing).flatMap((group) => group.revisions)));
  const open = [...settled].filter((revision) => !isReadOnlyStory(revision.getTreeNode()!));
  for (const mark of passParagraphMarks(open, verdict, moved, areOneText)) settled.delete(mark);
  if (verdict === "accept") {
    keepParagraphs(within, moved, areOneText);
    for (const mark of takeStruckWords(open, moved)) settled.add(mark);
  } else for (const mark of passStruckWords(open, moved)) settled.delete(mark);
  return settled;
}

/** Tells whether two changes belong to one of the groups, as they are now. */
function areInOneOf(groups: readonly RevisionGroup[]): AreOneText {
  let groupOf: ReadonlyMap<RevisionNode, RevisionGroup> | undefined;
  return (one, other) => {
    // Few texts have changes about which anybody asks.
    groupOf ??= new Map(groups.flatMap((group) => group.revisions.map((revision) => [revision, group])));
    return groupOf.has(one) && groupOf.get(one) === groupOf.get(other);
  };
}

/** Whether a new text begins behind other words of a paragraph. */
function isContinuing({ kinds, node }: RevisionGroup): boolean {
  return kinds.has("ins") && ParagraphIdentity.is(node.parent) && (wordsOf(node.parent)[0] ?? node) !== node;
}

function isOfWords({ isMove, node, revisions }: RevisionGroup): boolean {
  return isMove && !isReadOnlyStory(node) && !revisions.some((revision) => isTablePart(revision.getTreeNode()!));
}

/** Puts what isn't settled from the half that goes into the other one, which is all that is left of the move then. */
function carryOver(move: RevisionGroup, settled: ReadonlySet<RevisionNode>, verdict: Verdict): Step {
  const [gone, left] = verdict === "accept" ? (["del", "ins"] as const) : (["ins", "del"] as const);
  const nodes = nodesOf(move, left);
  const own = ownDataIn(move, gone);
  const { additions, deletions } = proposalsIn(move, gone);
  const strikes = deletions
    .filter(({ node }) => !settled.has(node.del!))
    .map((part) => [part, dataOf(part.node.del!)] as const);
  // What its author has struck out before has no copy among the words that were pasted.
  const struck =
    gone === "del" ? additions.filter(({ node }) => node.del && isSameAuthor(node.del.author, own.author)) : [];
  const open = additions.filter((part) => !struck.includes(part) && !settled.has((part.node.ins ?? part.node.del)!));
  // A mark can't leave its paragraph: a new one takes its place.
  const marks = new Map<Addition, [Half, Snapshot][]>();
  const along = open
    .filter(({ node }) => ParagraphGlyphIdentity.is(node))
    .map((addition) => {
      const { node } = addition;
      const kinds = (["ins", "del"] as const).filter((kind) => node[kind]);
      marks.set(
        addition,
        kinds.map((kind) => [kind, dataOf(node[kind]!)]),
      );
      for (const kind of kinds) setRevision(node, kind, undefined);
      setRevision(node, gone, renewed(own));
      return node[gone]!;
    });
  const wasSelected = isSelected(move, gone);
  const words = new MovedWords(nodes);
  // Before the rest goes: a paragraph that still holds something gives its looks to the next one.
  for (const addition of open.toReversed()) {
    const mark = marks.has(addition) ? words.cutAt(addition) : undefined;
    if (mark) for (const [kind, data] of marks.get(addition)!) setRevision(mark, kind, data);
    else takeAlong(addition.node, words.placeOf(addition));
  }
  const finish = () => {
    for (const [part, data] of strikes)
      words.partsLike(part).forEach((node, index) => setRevision(node, "del", index ? renewed(data) : data));
    if (wasSelected) words.select();
  };
  // Of what was cut, each half has a mark of its own.
  const kept = words.nodes.flatMap((node) => node[left] ?? []);
  return { along: [...along, ...struck.map(({ node }) => node.del!), ...kept], finish };
}

/** Whoever has just moved words has them selected. The ends of that would go with whatever is carried over from there. */
function isSelected(move: RevisionGroup, half: Half): boolean {
  if (editorSelection.kind !== "text") return false;
  const { from, to } = editorSelection.first;
  const stretch = stretchOf(nodesOf(move, half), half);
  return stretch.includes(from.node) && stretch.includes(to.node);
}

function takeAlong(node: ModelTreeNode, place: ModelTreeNode): void {
  const { plain } = trackingSwitch;
  const { prevSibling: before, nextSibling: behind } = node;
  plain.moveToElement(place, node);
  // A link that was around moved words, too, has none left.
  if (isClosedField(before) && before.end === behind && !before.isAtomic) plain.deleteElement(before);
}

/** Lets the other half say the same once something is settled in one of them: else the two would no longer be a move. */
function takeIn(
  move: RevisionGroup,
  half: Half,
  settled: ReadonlySet<RevisionNode>,
  verdict: Verdict,
): Step | undefined {
  const isSettled = (revision: RevisionNode | undefined) => revision !== undefined && settled.has(revision);
  const other = half === "ins" ? "del" : "ins";
  const { additions, deletions } = proposalsIn(move, half);
  const staying = additions.filter(({ node }) => {
    const { ins, del } = node;
    if (isMark(node)) return false;
    if (verdict === "accept") return isSettled(ins) && !(half === "ins" ? isSettled(del) : del);
    return isSettled(del) && !(half === "ins" ? ins : isSettled(ins));
  });
  const going = deletions.filter(({ node }) => verdict === "accept" && isSettled(node.del));
  if (!staying.length && !going.length) return undefined;
  const [own, others] = [ownDataIn(move, half), ownDataIn(move, other)];
  const words = new MovedWords(nodesOf(move, other));
  // What was struck out in the old place before has no copy in the new one, and gets none.
  const copied = half === "del" && verdict === "reject" ? [] : staying.toReversed();
  for (const addition of copied) {
    if (ParagraphGlyphIdentity.is(addition.node)) setRevision(words.cutAt(addition), other, renewed(others));
    else {
      const copy = cloneForRevisionMove(addition.node).update({ [other]: renewed(others) });
      trackingSwitch.plain.addToElement(words.placeOf(addition), copy);
    }
  }
  const along = going.flatMap((part) => words.partsLike(part)).map((node) => node[other]!);
  return { along, finish: () => staying.forEach(({ node }) => setRevision(node, half, renewed(own))) };
}

function proposalsIn(move: RevisionGroup, half: Half): { additions: Addition[]; deletions: Deletion[] } {
  const nodes = nodesOf(move, half);
  const moved = new Set(nodes);
  const [additions, deletions]: [Addition[], Deletion[]] = [[], []];
  let offset = -blanksBefore(nodes);
  let rank = 0;
  let paragraph: ModelTreeNode | undefined;
  for (const node of stretchOf(nodes, half)) {
    if (moved.has(node)) {
      const [start, end] = [offset, offset + (TextIdentity.is(node) ? node.length : 0)];
      if (half === "ins" && node.del) deletions.push({ node, start, end, rank });
      if (isWordless(node)) rank++;
      if (!ParagraphGlyphIdentity.is(node)) paragraph = node.parent;
      offset = end;
    } else if (isMark(node) || ((node.ins || node.del) && takesRoom(node)))
      additions.push({ node, offset, rank, isFirst: node.parent !== paragraph });
  }
  // A link that is about moved words, too, has to stay with these.
  const offsets = new Map(additions.map((addition) => [addition.node, addition.offset]));
  const isWhole = ({ node, offset }: Addition) => {
    const other = isMark(node) && offsets.get(partnerOf(node)!);
    return other === false || other === offset || (other !== undefined && isAboutWords(node));
  };
  return { additions: additions.filter(isWhole), deletions };
}

/** Whether a mark belongs to a bookmark or a comment, and the other half has nothing that stands for it. */
function isAboutWords(mark: ModelTreeNode): boolean {
  const range = mark instanceof AnchorEndNode ? mark.start : mark;
  if (!CommentRangeIdentity.is(range)) return BookmarkIdentity.is(range) || BookmarkEndIdentity.is(range);
  return range.hasComment && !range.comment.copyOf && !copiesOf(range.comment).length;
}

/** All that stands in a half. What others have put at the beginning of a whole paragraph belongs to it, too. */
function stretchOf(nodes: readonly ModelTreeNode[], half: Half): ModelTreeNode[] {
  const ends = [nodes[0]!, nodes.at(-1)!] as const;
  // What is written behind struck words may take their place.
  const [first, last] =
    half === "ins" ? [wordAround(ends[0], "prevSibling"), wordAround(ends[1], "nextSibling")] : ends;
  const inner = first === last ? [first] : [first, ...nodesBetween(first, last), last];
  if (ParagraphGlyphIdentity.is(last)) {
    const isAdded = (node: ModelTreeNode) => node.ins || (half === "del" && node.del) || !takesRoom(node);
    const beginning: ModelTreeNode[] = [];
    let node = first.prevSibling!;
    for (; !node.isSentinel && isAdded(node); node = node.prevSibling!) beginning.push(node);
    if (node.isSentinel) return [...beginning.reverse(), ...inner];
  }
  // A bookmark or a comment may be about all of the words.
  const sides = [marksBeside(first, "prevSibling").reverse(), marksBeside(last, "nextSibling")] as const;
  const [start, end] = sides.map((marks, index) => {
    const others = new Set([...inner, ...sides[1 - index]!]);
    return marks.filter((mark) => others.has(partnerOf(mark)!));
  });
  return [...start!, ...inner, ...end!];
}

/** What somebody has written at the edge of moved words, if that goes on with the word there or replaces it. Else the edge itself. */
function wordAround(edge: ModelTreeNode, side: Side): ModelTreeNode {
  const text = textBeside(edge, side);
  if (!text?.ins || moveOf(text.ins) !== undefined || !TextIdentity.is(edge)) return edge;
  const isBehind = side === "nextSibling";
  const isReplacement = isBehind && isSameAuthor(edge.del?.author, text.ins.author);
  return isReplacement || (isBehind ? isOneWord(edge, text) : isOneWord(text, edge)) ? text : edge;
}

function marksBeside(node: ModelTreeNode, side: Side): ModelTreeNode[] {
  const marks: ModelTreeNode[] = [];
  for (let next = node[side]; next && isMark(next); next = next[side]) marks.push(next);
  return marks;
}

/** The words of one half, with a way from an offset to a node. Of what is added in one place, the last comes first. */
class MovedWords {
  readonly #parts: MovedPart[] = [];
  readonly #marks = new Map<number, ModelTreeNode>();

  constructor(nodes: readonly ModelTreeNode[]) {
    let end = -blanksBefore(nodes);
    let rank = 0;
    for (const node of nodes) {
      if (ParagraphGlyphIdentity.is(node)) this.#marks.set(end, node);
      else {
        const start = end;
        if (TextIdentity.is(node)) end += node.length;
        this.#parts.push({ node, before: node.prevSibling!, start, end, rank });
        if (isWordless(node)) rank++;
      }
    }
  }

  get nodes(): ModelTreeNode[] {
    return [...this.#parts.map(({ node }) => node), ...this.#marks.values()];
  }

  /** The node behind which something is added. */
  placeOf({ offset, rank, isFirst }: Addition): ModelTreeNode {
    this.#cutText(offset);
    const isBefore = (part: MovedPart) => part.end <= offset && (part.end > part.start || part.rank < rank);
    const last = this.#parts.findLast(isBefore);
    const next = this.#parts.find((part) => part.start >= offset && !isBefore(part));
    return last && !(isFirst && next) ? last.node : next!.before;
  }

  /** Cuts a paragraph in two, and returns the new mark. */
  cutAt(addition: Addition): ModelTreeNode {
    const place = this.placeOf(addition);
    const { tail } = place.parent!;
    const second = trackingSwitch.plain.splitElement(place.nextSibling!);
    for (const [offset, mark] of this.#marks) if (mark === tail) this.#marks.set(offset, second.tail!);
    return tail!;
  }

  /** The parts that a range covers. */
  partsIn(range: Range): Deletion[] {
    const { from, to } = range;
    const leaves = new Set(leavesIn(range));
    const marks = Array.from(this.#marks, ([start, node]) => ({ node, start, end: start, rank: 0 }));
    return [...marks, ...this.#parts]
      .filter(({ node }) => leaves.has(node))
      .sort((one, other) => one.start - other.start)
      .map(({ node, start, end, rank }) => ({
        ...{ node, rank },
        start: node === from.node ? start + offsetOf(from) : start,
        end: node === to.node ? start + offsetOf(to) : end,
      }));
  }

  /** What a deleted part of the other half is here. */
  partsLike({ node, start: from, end: to, rank }: Deletion): ModelTreeNode[] {
    const mark = ParagraphGlyphIdentity.is(node) && this.#marks.get(from);
    if (mark) return [mark];
    for (const offset of [from, to]) this.#cutText(offset);
    const isMeant = isWordless(node)
      ? (part: MovedPart) => isWordless(part.node) && part.rank === rank
      : ({ start, end }: MovedPart) => end > start && start >= from && end <= to;
    return this.#parts.filter(isMeant).map((part) => part.node);
  }

  select(): void {
    editorSelection.selectBetween(before(this.#parts[0]!.node), behind(this.#parts.at(-1)!.node));
  }

  #cutText(offset: number): void {
    const index = this.#parts.findIndex(({ start, end }) => start < offset && offset < end);
    const part = this.#parts[index];
    if (!part) return;
    const text = part.node as TextNode;
    const node = trackingSwitch.plain.splitText(text, offset - part.start);
    this.#parts.splice(index, 1, { ...part, end: offset }, { ...part, node, before: text, start: offset });
  }
}

/** Such as a picture, or a note. */
function isWordless(node: ModelTreeNode): boolean {
  return !TextIdentity.is(node) && !ParagraphGlyphIdentity.is(node);
}

/** Blanks around the words may differ between the halves. */
function blanksBefore(nodes: readonly ModelTreeNode[]): number {
  const text = nodes.map((node) => (TextIdentity.is(node) ? node.value : "")).join("");
  return text.length - text.trimStart().length;
}

function ownDataIn(move: RevisionGroup, half: Half): Snapshot {
  return dataOf(nodesOf(move, half)[0]![half]!);
}
