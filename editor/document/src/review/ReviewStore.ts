import { type FocusedText, focusedText, replyKeyOf, restoreFocusIn } from "@zorvy/design-system/core";
import { action, compareShallow, computed, Initable, observable, reaction, service, untracked } from "@zorvy/signals";
import { countLeading } from "@zorvy/utils";
import {
  CommentNode,
  type CommentRange,
  type CursorLike,
  commentThreadOf,
  findAncestor,
  headerFooterKindOf,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  SectionIdentity,
} from "@zorvy/zizove";
import { CommentDraft, findCommentTarget } from "../comments/CommentDraft.ts";
import { commentRangeEnds, commentRangesAtCaret, isEmptyRange } from "../comments/CommentRangeAnchors.ts";
import { commentStore } from "../comments/CommentStore.ts";
import type { CommentedText } from "../comments/commentCommands.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { PreservedRange } from "../editing/PreservedRange.ts";
import { fileStore } from "../FileStore.ts";
import { compareInDocument } from "../positions/compareInDocument.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import {
  characterAfter,
  characterBefore,
  cursorAfter,
  cursorBefore,
  isAtStartOfParagraph,
  toCaretPosition,
} from "../positions/positions.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";
import { documentView } from "../view/DocumentView.ts";
import { adjacentNodesOf } from "./groups/groupingRules.ts";
import { RevisionGroup } from "./groups/RevisionGroup.ts";
import { compareGroups, revisionGroups } from "./groups/RevisionGroups.ts";
import { revisionsOn } from "./groups/revisionsOn.ts";
import { insertSorted } from "./insertSorted.ts";

/** An item of the panel: a revision group, a thread represented by its first comment, or a draft. */
export type ReviewItem = RevisionGroup | CommentNode | CommentDraft;

/** Returns a key that stays the same while the revision group or thread is edited. */
export function reviewKeyOf(card: ReviewItem): string {
  return card instanceof RevisionGroup ? card.groupId : card instanceof CommentDraft ? card.key : card._id;
}

/** Returns the start of a card's text, or `undefined` for a thread whose range was deleted. */
function placeOf(card: ReviewItem): ModelTreeNode | undefined {
  return card instanceof CommentNode ? card.range : card.node;
}

/** Returns the text that a card is about, or `undefined` for a draft or a thread whose range was deleted. */
function textOf(card: ReviewItem): CommentedText | undefined {
  if (card instanceof CommentDraft) return undefined;
  if (card instanceof CommentNode) return card.range && commentedText(card.range);
  return { from: cursorBefore(card.node), to: cursorAfter(card.revisions.at(-1)!.getTreeNode()!) };
}

/** Excludes the range markers, which are deleted with the comment. */
function commentedText(range: CommentRange): CommentedText {
  const { from, to } = commentRangeEnds(range);
  if (isEmptyRange(range)) return { from, to };
  return { from: characterAfter(from).from, to: characterBefore(to)?.to ?? to };
}

/** The revisions and comments of the document, and the current one. */
export class ReviewStore extends Initable {
  /** The key of the card that the user has selected. Reset when the selection is set. */
  @observable.ref accessor #chosen: string | undefined;
  /**
   * The text that each unsent comment is about, by the key of its input field. The cards may be removed before the user
   * sends the comments.
   */
  readonly #places = new Map<string, PreservedRange>();
  #sorted: { cards: readonly ReviewItem[]; threads?: readonly CommentNode[]; moves?: number } = { cards: [] };

  override init(): void {
    super.init();
    editorSelection.onSet(() => (this.#chosen = undefined));
    reaction(
      () => fileStore.document,
      () => this.#keepPlaces([]),
    );
    reaction(
      () => [...commentStore.unsent.keys()],
      (keys) => this.#keepPlaces(keys),
      { equals: compareShallow, fireImmediately: true },
    );
    reaction(findOrphanedTexts, (keys) => this.#keepTexts(keys));
    reaction(findReturningDrafts, (drafts) => drafts.forEach((draft) => this.#putBack(draft)));
  }

  #keepPlaces(keys: readonly string[]): void {
    for (const [key, position] of this.#places) {
      if (keys.includes(key)) continue;
      position.release();
      this.#places.delete(key);
    }
    for (const key of keys) {
      const card = this.#places.has(key) ? undefined : this.cards.find((card) => fieldKeysOf(card).includes(key));
      const text = card && textOf(card);
      if (text) this.#places.set(key, new PreservedRange(text.from, text.to));
    }
  }

  /**
   * Turns texts whose cards were removed into drafts. If the user is typing in one of them, moves the focus to the
   * draft. Otherwise, further typing would change the document.
   */
  @action #keepTexts(orphaned: readonly string[]): void {
    const focused = focusedText();
    for (const key of orphaned) {
      const isFocused = key === focused?.key;
      const { from, to } = findCommentTarget();
      const position = this.#places.get(key) ?? new PreservedRange(from, to);
      this.#places.delete(key);
      const draft = commentStore.turnIntoDraft(key, position, isFocused);
      if (draft && isFocused) this.#moveFocusTo(draft.key, focused);
    }
  }

  /** Moves a draft back to its card after that was restored, including the focus. */
  @action #putBack(draft: CommentDraft): void {
    const focused = focusedText();
    commentStore.putBack(draft);
    if (focused?.key === draft.key) this.#moveFocusTo(draft.firstKey!, focused);
  }

  #moveFocusTo(key: string, { selection }: FocusedText): void {
    restoreFocusIn({ key, selection });
    const card = this.cards.find((card) => fieldKeysOf(card).includes(key));
    if (card) this.choose(card);
  }

  /** In document order. */
  @computed get cards(): readonly ReviewItem[] {
    const groups = fileStore.document?.revisions.showsRevisionCards ? revisionGroups.groups : [];
    const { threads, drafts, moves } = commentStore;
    return untracked(() => {
      // Sorting only the new cards is faster. The others keep their order unless text was moved. A changed group is a
      // new card.
      const fresh = new Set<ReviewItem>([...groups, ...threads]);
      const known = moves === this.#sorted.moves && threads === this.#sorted.threads ? this.#sorted.cards : [];
      const kept = known.filter((card) => fresh.delete(card));
      this.#sorted = { cards: insertSorted(kept, [...fresh], compareCards), threads, moves };
      return insertSorted(this.#sorted.cards, drafts, compareCards);
    });
  }

  /** The revision group that accepting and rejecting apply to. */
  @computed get currentGroup(): RevisionGroup | undefined {
    const { groups } = revisionGroups;
    if (!groups.length || !fileStore.document!.revisions.showsMarkup) return undefined;
    return (this.#chosen && groups.find(({ groupId }) => groupId === this.#chosen)) || groupAtCaret();
  }

  /** The card that the user has selected, otherwise that of the text at the caret. */
  @computed get current(): ReviewItem | undefined {
    const chosen = this.#chosen && this.cards.find((card) => reviewKeyOf(card) === this.#chosen);
    if (chosen) return chosen;
    const threads = commentStore.threads.length
      ? commentRangesAtCaret().map(({ comment }) => comment.original ?? comment)
      : [];
    return threads.find(({ done }) => !done) ?? this.currentGroup;
  }

  /** The first card with unsent text. */
  get firstUnsent(): ReviewItem | undefined {
    const keys = new Set(commentStore.unsentKeys);
    return this.cards.find((card) => fieldKeysOf(card).some((key) => keys.has(key)));
  }

  /**
   * Moves the caret to the start of a card's text or, for a draft, to the end of its text. If the text is read-only,
   * only scrolls to it.
   */
  @action goTo(card: ReviewItem): void {
    const position = placeOf(card);
    const cursor = card instanceof CommentDraft ? card.about.to : position && toCaretPosition(cursorBefore(position));
    if (cursor && isEditableStory(cursor.node.closestRoot)) {
      editorSelection.setCaret(cursor);
      selectionReveal.revealPassage();
    } else if (cursor) selectionReveal.scrollToTop(cursor);
    this.choose(card);
  }

  /** Makes a card the current one without changing the selection. */
  choose(card: ReviewItem): void {
    this.#chosen = reviewKeyOf(card);
  }

  /** Goes to the next or previous revision group. After the last one, continues with the first. */
  step(by: 1 | -1): void {
    const { groups } = revisionGroups;
    const { node } = editorSelection.first.from;
    const chosen = groups.findIndex(({ groupId }) => groupId === this.#chosen);
    const above = countLeading(groups, (group) => compareInDocument(group.node, node) < 0);
    const group = groups.at(((chosen < 0 ? above - Number(by > 0) : chosen) + by) % groups.length);
    if (group) this.goTo(group);
  }
}

export const reviewStore = service(ReviewStore);

function compareCards(a: ReviewItem, b: ReviewItem): number {
  if (a instanceof RevisionGroup && b instanceof RevisionGroup) return compareGroups(a, b);
  const [first, second] = [placeOf(a), placeOf(b)];
  return first && second ? compareInDocument(first, second) : Number(!first) - Number(!second);
}

/** Returns the keys of all input fields in a card. */
function fieldKeysOf(card: ReviewItem): string[] {
  const thread = card instanceof RevisionGroup ? card.discussion : card instanceof CommentNode ? card : undefined;
  return [
    reviewKeyOf(card),
    replyKeyOf(reviewKeyOf(card)),
    ...(thread ? commentThreadOf(thread).map(reviewKeyOf) : []),
  ];
}

/** Returns the keys of unsent texts whose revision or comment no longer exists. */
function findOrphanedTexts(): string[] {
  const { unsent } = commentStore;
  if (!unsent.size) return [];
  const keys = findFieldKeys();
  return [...unsent.keys()].filter((key) => !keys.has(key));
}

/** Returns the drafts whose original revision or comment exists again. */
function findReturningDrafts(): CommentDraft[] {
  const begun = commentStore.drafts.filter(({ firstKey }) => firstKey !== undefined);
  if (!begun.length) return [];
  const keys = findFieldKeys();
  return begun.filter(({ firstKey }) => keys.has(firstKey!));
}

function findFieldKeys(): ReadonlySet<string> {
  const cards = [...revisionGroups.groups, ...commandManager.document.comments.collection, ...commentStore.drafts];
  return new Set(cards.map(reviewKeyOf).flatMap((key) => [key, replyKeyOf(key)]));
}

/**
 * Returns the revision group at the caret: that of the character on its side, then of the character on the other side,
 * then of the paragraph mark, then of the elements that contain the caret.
 */
function groupAtCaret(): RevisionGroup | undefined {
  commandManager.document.observeChanges();
  const { from, isCaret } = editorSelection.first;
  const adjacent = isCaret
    ? [from.node, characterAfter(from).from.node, characterBefore(from)?.from.node]
    : [from.node];
  const nodes = [
    ...adjacent.filter((node) => !ParagraphGlyphIdentity.is(node)),
    ...(isCaret ? endsAt(from) : adjacent),
  ];
  const hasRevisions = (node: ModelTreeNode | undefined) => node !== undefined && revisionsOn(node).length > 0;
  const node =
    nodes.find(hasRevisions) ?? findAncestor(from.node, (above) => !SectionIdentity.is(above) && hasRevisions(above));
  const revision = node && (node.del ?? revisionsOn(node)[0]!);
  return revision && revisionGroups.groupOf(revision);
}

/**
 * Returns the paragraph mark at the caret. For an empty last paragraph, also returns the previous mark, which was
 * inserted with it.
 */
function endsAt(caret: CursorLike): ModelTreeNode[] {
  const { node: end } = characterAfter(caret).from;
  if (!ParagraphGlyphIdentity.is(end)) return [];
  return isAtStartOfParagraph(caret) ? [end, ...adjacentNodesOf(end).filter(ParagraphGlyphIdentity.is)] : [end];
}

/** Notes and text boxes are read-only, and a header may not be used on any page. */
function isEditableStory(story: ModelTreeNode): boolean {
  const kind = headerFooterKindOf(story);
  return kind ? !!documentView.builder?.pages.some((page) => page[kind]?.node === story) : story.isRoot;
}
