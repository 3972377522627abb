import { actionTable } from "@zorvy/editor-shared";
import { computed, Initable, LazyAtom, service, UnsubscriberScope, untracked } from "@zorvy/signals";
import {
  type DocumentNode,
  isSameAuthor,
  type ModelTreeNode,
  modelNodeRegistry,
  ParagraphGlyphIdentity,
  type RevisionNode,
  TextIdentity,
} from "@zorvy/zizove";
import { type CommittedChange, commandManager } from "../../editing/CommandManager.ts";
import { fileStore } from "../../FileStore.ts";
import { TreeOp } from "../../instructions/Instruction.ts";
import { compareInDocument } from "../../places/compareInDocument.ts";
import { paragraphBeside } from "../../tracking/exchangeMarks.ts";
import { wordsOf } from "../../tracking/passParagraphMarks.ts";
import { sortedIn } from "../sortedIn.ts";
import { gatherRevisions, nextPieceAfter, nodesBeside, textsAround, wentAround } from "./groupingRules.ts";
import { discussionOf, momentOf, moveKeyOf, RevisionGroup } from "./RevisionGroup.ts";
import { kindOf, revisionsIn, revisionsOn } from "./revisionsOn.ts";

/**
 * Keeps every revision of the document in exactly one group, unless nothing is left of what it marks. The groups are built when they are
 * first asked for; from then on only the neighbourhood of an edit is grouped again, and a group keeps its id.
 */
export class RevisionGroups extends Initable {
  readonly #atom = new LazyAtom("RevisionGroups");
  #document: DocumentNode | undefined;
  readonly #listening = new UnsubscriberScope();
  #groups: readonly RevisionGroup[] = [];
  /** The groups before any of them are joined to a move, or to a text in which others have written. */
  #parts: readonly RevisionGroup[] = [];
  #made = 0;
  readonly #partOf = new Map<RevisionNode, RevisionGroup>();
  /** Of each revision by its id, also of one that is gone: an undo brings the group back that it was in. */
  readonly #groupIds = new Map<string, string>();
  readonly #takenIds = new Set<string>();
  readonly #moveKeys = new WeakMap<RevisionGroup, string | undefined>();
  #wholeOf: ReadonlyMap<RevisionGroup, RevisionGroup> = new Map();
  /** The parts whose text goes on behind what others have written in it. */
  #pieces: ReadonlySet<RevisionGroup> = new Set();
  /** All `moveKeyOf` that a part has had since moves were last looked for. */
  readonly #seenKeys = new Set<string>();
  /** What has come, gone or changed since the last grouping. */
  readonly #loose = new Set<RevisionNode>();
  readonly #touched = new Set<ModelTreeNode>();

  override init(): void {
    super.init();
    this.onDestroy(() => this.#forget());
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
    // Taking a failed change back makes its revisions anew.
    commandManager.emitter.subscribe("failure", () => this.#atom.reportChanged());
  }

  /** In the order of the text. It is the same list as long as all groups are. */
  @computed get groups(): readonly RevisionGroup[] {
    this.#atom.reportObserved();
    const { document } = fileStore;
    untracked(() => {
      if (document !== this.#document) this.#watch(document);
      this.#update();
    });
    return this.#groups;
  }

  groupOf(revision: RevisionNode): RevisionGroup | undefined {
    const part = this.groups.length ? this.#partOf.get(revision) : undefined;
    return part && this.#groupWith(part);
  }

  #groupWith(part: RevisionGroup): RevisionGroup {
    return this.#wholeOf.get(part) ?? part;
  }

  #follow({ origin, command }: CommittedChange): void {
    if (this.#document !== fileStore.document) return;
    let mayMove = false;
    for (const [op, id] of command.bundle) {
      const isUpdate = op === TreeOp.Update;
      const node =
        isUpdate || op === TreeOp.InsertText || op === TreeOp.DeleteText ? modelNodeRegistry.get(id) : undefined;
      for (const revision of node ? revisionsOn(node) : []) {
        const part = this.#partOf.get(revision);
        // Without any words, a text shows no change.
        if (isUpdate || !part || !node!.length) this.#loose.add(revision);
        else mayMove = this.#readWords(part) || mayMove;
      }
      // A picture may take room between two changes now.
      for (const revision of isUpdate && node ? [...nodesBeside(node), ...textsAround(node)].flatMap(revisionsOn) : [])
        this.#loose.add(revision);
    }
    const begun = this.#update();
    if (mayMove) this.#joinParts();
    if (origin === "local") new Set(begun.map((part) => this.#groupWith(part))).forEach(countNewGroup);
    this.#atom.reportChanged();
  }

  /** Returns the parts that continue no earlier one. */
  #update(): RevisionGroup[] {
    for (const node of this.#parts.length ? this.#touched : []) {
      if (!isStanding(node)) continue;
      const beside = [
        ...nodesBeside(node),
        ...textsAround(node),
        ...(node.head ? [node.head, node.tail!].flatMap(nodesBeside) : []),
      ];
      const edges = [node.prevSibling?.tail, node.nextSibling?.head].flatMap((edge) =>
        edge ? [edge, ...nodesBeside(edge)] : [],
      );
      for (const revision of [...revisionsIn(node), ...[...beside, ...edges].flatMap(revisionsOn)])
        this.#loose.add(revision);
    }
    this.#touched.clear();
    return this.#loose.size ? this.#regroup() : [];
  }

  #watch(document: DocumentNode | undefined): void {
    this.#forget();
    this.#document = document;
    if (!document) return;
    const { revisions } = document;
    const loosen = (revision: RevisionNode) => {
      this.#loose.add(revision);
      // Whether words are deleted decides what belongs to their insertion.
      const node = revision.getTreeNode();
      for (const other of node ? revisionsOn(node) : []) this.#loose.add(other);
    };
    this.#listening.run(() => {
      revisions.onAdd(loosen);
      revisions.onRemove(loosen);
      revisions.onInvalidate((node) => void this.#touched.add(node));
    });
    for (const [, revision] of revisions.revisions) loosen(revision);
  }

  #forget(): void {
    this.#listening.unsubscribeAll();
    for (const known of [this.#partOf, this.#groupIds, this.#takenIds, this.#loose, this.#touched]) known.clear();
    this.#parts = [];
    this.#joinParts();
  }

  #regroup(): RevisionGroup[] {
    const dissolved = new Set<RevisionGroup>();
    const dissolvePartOf = (revision: RevisionNode) => {
      const part = this.#partOf.get(revision);
      if (!part || dissolved.has(part)) return;
      dissolved.add(part);
      for (const member of part.revisions) this.#loose.add(member);
    };

    const placed = new Set<RevisionNode>();
    const gathered: RevisionNode[][] = [];
    for (const revision of this.#loose) dissolvePartOf(revision);
    for (const revision of this.#loose) {
      if (placed.has(revision) || revision.destroyed || !isStanding(revision.getTreeNode())) continue;
      const members = [...gatherRevisions(revision)].filter((member) => !placed.has(member));
      for (const member of members) {
        placed.add(member);
        dissolvePartOf(member);
      }
      if (!members.every(isOnNothing)) gathered.push(...partedByDiscussions(inOrder(members)));
    }

    for (const { groupId } of dissolved) this.#takenIds.delete(groupId);
    const begun: RevisionGroup[] = [];
    const parts = gathered
      .sort(([a], [b]) => compareRevisions(a!, b!))
      .map((members) => {
        const oldIds = members.flatMap(({ id }) => this.#groupIds.get(id) ?? []);
        const groupId = oldIds.find((id) => !this.#takenIds.has(id)) ?? `change-${++this.#made}`;
        const part = new RevisionGroup(groupId, members);
        this.#takenIds.add(groupId);
        for (const { id } of members) this.#groupIds.set(id, groupId);
        if (!oldIds.length) begun.push(part);
        this.#readWords(part);
        return part;
      });
    for (const revision of this.#loose) this.#partOf.delete(revision);
    for (const part of parts) for (const member of part.revisions) this.#partOf.set(member, part);
    this.#loose.clear();
    this.#parts = sortedIn(
      this.#parts.filter((part) => !dissolved.has(part)),
      parts,
      compareGroups,
    );
    this.#joinParts();
    return begun;
  }

  /** Returns whether what is written in a part now may make it a half of a move, or no longer one. */
  #readWords(part: RevisionGroup): boolean {
    const key = moveKeyOf(part.revisions);
    if (key === this.#moveKeys.get(part)) return false;
    this.#moveKeys.set(part, key);
    const isSeen = key !== undefined && this.#seenKeys.has(key);
    if (key !== undefined) this.#seenKeys.add(key);
    return isSeen || this.#wholeOf.has(part) || this.#pieces.has(part);
  }

  #joinParts(): void {
    const wholeOf = new Map<RevisionGroup, RevisionGroup>();
    this.#seenKeys.clear();
    const texts = this.#joinPieces();
    this.#pieces = new Set(texts.filter(({ length }) => length > 1).flat());
    this.#pairHalves(texts, wholeOf);
    // What stands beside a moved text, with the words of others between, isn't always a piece of that.
    if (this.#pieces.size)
      this.#pairHalves(
        this.#parts.filter((part) => !wholeOf.has(part)).map((part) => [part]),
        wholeOf,
      );
    this.#joinTorn(wholeOf);
    this.#wholeOf = wholeOf;
    const groups = [...new Set(this.#parts.map((part) => this.#groupWith(part)))];
    const isSame =
      groups.length === this.#groups.length && groups.every((group, index) => group === this.#groups[index]);
    if (!isSame) this.#groups = groups;
  }

  /** The parts, each with those that others have cut off from it by writing into its text. */
  #joinPieces(): RevisionGroup[][] {
    const joined = new Set<RevisionGroup>();
    return this.#parts.flatMap((part) => {
      if (joined.has(part)) return [];
      const text = [part];
      for (let next = this.#pieceAfter(part); next && !joined.has(next); next = this.#pieceAfter(next)) {
        joined.add(next);
        text.push(next);
      }
      return [text];
    });
  }

  #pieceAfter({ kinds, revisions }: RevisionGroup): RevisionGroup | undefined {
    const last = revisions.at(-1)!;
    const first = kinds.size === 1 ? nextPieceAfter(last) : undefined;
    const next = first && momentOf(first) === momentOf(last) ? this.#partOf.get(first) : undefined;
    return next?.firstRevision === first && next?.kinds.size === 1 ? next : undefined;
  }

  /** Where several deletions and insertions are alike, the first ones are a move, and so on: it doesn't matter which came first. */
  #pairHalves(texts: readonly RevisionGroup[][], wholeOf: Map<RevisionGroup, RevisionGroup>): void {
    const waiting = new Map<string, RevisionGroup[][]>();
    for (const text of texts) {
      const key =
        text.length > 1 ? moveKeyOf(text.flatMap(({ revisions }) => revisions)) : this.#moveKeys.get(text[0]!);
      if (key === undefined) continue;
      this.#seenKeys.add(key);
      const halves = waiting.get(key) ?? [];
      waiting.set(key, halves);
      const isOther = halves.length > 0 && kindOf(halves[0]![0]!.firstRevision) !== kindOf(text[0]!.firstRevision);
      const half = isOther ? halves.shift() : undefined;
      if (!half) halves.push(text);
      else this.#joinHalves([...half, ...text], wholeOf);
    }
  }

  #joinHalves(parts: readonly RevisionGroup[], wholeOf: Map<RevisionGroup, RevisionGroup>): void {
    if (countDiscussions(parts) <= 1) this.#join(parts, true, wholeOf);
  }

  /**
   * What somebody has added or deleted stays one change when others write in it. What he himself has written here and there in a text of others
   * is several. Of changes made in the same minute, the text that begins first is the one in which the others were written.
   */
  #joinTorn(wholeOf: Map<RevisionGroup, RevisionGroup>): void {
    const texts = new Map<RevisionGroup, readonly RevisionGroup[]>();
    const textOf = (part: RevisionGroup) => texts.get(part) ?? [part];
    for (const part of this.#parts) {
      // Nobody proposes the words of what was moved.
      const isWithin = (proposal: RevisionNode) => {
        const other = this.#partOf.get(proposal)!;
        return !wholeOf.has(other) && compareGroups(part, textOf(other)[0]!) <= 0;
      };
      for (const next of wholeOf.has(part) ? [] : this.#piecesBehind(part, isWithin)) {
        if (wholeOf.has(next) || textOf(part).includes(next)) continue;
        const text = [...textOf(part), ...textOf(next)];
        if (countDiscussions(text) <= 1) for (const piece of text) texts.set(piece, text);
      }
    }
    for (const text of new Set(texts.values())) this.#join(text.toSorted(compareGroups), false, wholeOf);
  }

  #piecesBehind({ revisions }: RevisionGroup, isWithin: (proposal: RevisionNode) => boolean): RevisionGroup[] {
    return (["ins", "del"] as const).flatMap((kind) => {
      const last = revisions.findLast((revision) => kindOf(revision) === kind);
      const passed: RevisionNode[] = [];
      const mayPart = (proposal: RevisionNode) => {
        passed.push(proposal);
        return isWithin(proposal) && !wentAround(last!, proposal);
      };
      const first = last && nextPieceAfter(last, mayPart);
      let next = first;
      // What others have written behind a text ends with the mark of that, and its author may have corrected it since.
      while (next && momentOf(next) !== momentOf(last!) && isInOthersText(next) && mayPart(next))
        next = nextPieceAfter(next, mayPart);
      const piece = next && momentOf(next) === momentOf(last!) ? this.#partOf.get(next) : undefined;
      if (!piece || (next !== first && next !== piece.firstRevision)) return [];
      const isOther = kind === "ins" && (answersOthers(piece) || (passed.some(isOnMark) && beginsParagraph(next!)));
      return isOther ? [] : piece;
    });
  }

  #join(parts: readonly RevisionGroup[], isMove: boolean, wholeOf: Map<RevisionGroup, RevisionGroup>): void {
    const revisions = parts.flatMap((part) => part.revisions);
    const known = this.#wholeOf.get(parts[0]!);
    const isKnown =
      known?.isMove === isMove &&
      known.revisions.length === revisions.length &&
      parts.every((part) => this.#wholeOf.get(part) === known);
    const whole = isKnown
      ? known
      : new RevisionGroup(parts[0]!.groupId, isMove ? revisions : inOrder(revisions), isMove);
    for (const part of parts) wholeOf.set(part, whole);
  }
}

export const revisionGroups = service(RevisionGroups);

function isStanding(node: ModelTreeNode | undefined): boolean {
  return node !== undefined && !node.destroyed && node.hasRoot;
}

/** Whether somebody has deleted what others propose. */
function answersOthers({ revisions }: RevisionGroup): boolean {
  return revisions.some((revision) => {
    const { ins, del } = revision.getTreeNode()!;
    return revision === del && ins !== undefined && !isSameAuthor(ins.author, del.author);
  });
}

function isOnMark(revision: RevisionNode): boolean {
  return ParagraphGlyphIdentity.is(revision.getTreeNode());
}

/** Whether somebody has begun a paragraph with a mark and gone on there. Behind one of others, that says something by itself. */
function beginsParagraph(revision: RevisionNode): boolean {
  const next = isOnMark(revision) && paragraphBeside(revision.getTreeNode()!.parent!, "nextSibling");
  return next ? isSameAuthor(wordsOf(next)[0]?.ins?.author, revision.author) : false;
}

/** Whether somebody has written something in a paragraph in which others have. */
function isInOthersText(revision: RevisionNode): boolean {
  const node = revision.getTreeNode()!;
  return (
    !ParagraphGlyphIdentity.is(node) &&
    wordsOf(node.parent!).some(({ ins }) => ins && !isSameAuthor(ins.author, revision.author))
  );
}

/** Some programs leave a change on a text without letters. */
function isOnNothing(revision: RevisionNode): boolean {
  const node = revision.getTreeNode();
  return TextIdentity.is(node) && !node.length && !discussionOf(revision);
}

/** The order of the text. One text can have several changes: it doesn't matter which of them came first. */
export function compareGroups(a: RevisionGroup, b: RevisionGroup): number {
  return compareRevisions(a.firstRevision, b.firstRevision);
}

function compareRevisions(a: RevisionNode, b: RevisionNode): number {
  return (
    compareInDocument(a.getTreeNode()!, b.getTreeNode()!) ||
    kindOf(b).localeCompare(kindOf(a)) ||
    a.id.localeCompare(b.id)
  );
}

export function inOrder(revisions: RevisionNode[]): RevisionNode[] {
  return revisions.sort(compareRevisions);
}

/** A card has room for one discussion: the next one begins another group. */
function partedByDiscussions(revisions: RevisionNode[]): RevisionNode[][] {
  const starts = revisions.flatMap((revision, index) => (discussionOf(revision) ? index : [])).slice(1);
  return [0, ...starts].map((start, index) => revisions.slice(start, starts[index]));
}

function countDiscussions(parts: readonly RevisionGroup[]): number {
  return parts.filter(({ discussion }) => discussion).length;
}

function countNewGroup({ kinds }: RevisionGroup): void {
  const isReplacement = kinds.has("ins") && kinds.has("del");
  if (kinds.size === 2 && !isReplacement) return;
  const single = kinds.has("ins") ? "Insert" : kinds.has("del") ? "Deletion" : "Formatting";
  actionTable.counted.fire(["Collaboration", "Revision_mode", kinds.size === 2 ? "Replace" : single, "Canvas"]);
}
