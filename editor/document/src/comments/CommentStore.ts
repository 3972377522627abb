import { findUnsentKeys } from "@zorvy/editor-shared/comments";
import {
  AtomMap,
  action,
  compareShallow,
  computed,
  Initable,
  observable,
  reaction,
  service,
  untracked,
} from "@zorvy/signals";
import { type CommentNode, CommentRangeIdentity, RevisionCommentIdentity } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { KeptPlace } from "../editing/KeptPlace.ts";
import { fileStore } from "../FileStore.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { compareInDocument } from "../places/compareInDocument.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { CommentDraft, textToComment } from "./CommentDraft.ts";
import { isEmptyRange } from "./CommentRangeAnchors.ts";
import { isOpenDiscussion } from "./commentCommands.ts";
import { dropEmptiedThreads } from "./dropEmptiedThreads.ts";

/** The threads of the document, and what the user has written for them and not yet sent. */
export class CommentStore extends Initable {
  /** By the key of a new comment, or by those that the thread's component gives its fields. */
  readonly unsent = new AtomMap<string, string>();
  @observable.ref accessor drafts: readonly CommentDraft[] = [];
  /** Counts the edits that have moved something, and may have changed the order of the threads. */
  @observable.ref accessor moves = 0;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterModelChange", ({ command }) => {
      if (command.bundle.some(([op]) => op === TreeOp.Move)) this.moves++;
    });
    editorSelection.onSet(() => this.#dropBlankDrafts());
    // Until then, new words can take the place of those that were deleted.
    editorSelection.onLeave((emptied) => {
      const ranges = commandManager.isChanging ? [] : emptied.filter(CommentRangeIdentity.is).filter(isEmptyRange);
      if (ranges.length) dropEmptiedThreads(ranges);
    });
    reaction(
      () => fileStore.document,
      () => this.drafts.forEach(this.dropDraft),
    );
  }

  /** Their first comments in the order of the text. Those that have lost their place come last. */
  @computed({ equals: compareShallow }) get threads(): readonly CommentNode[] {
    void this.moves;
    const all = [...(fileStore.document?.comments.collection ?? [])].filter(isThread);
    const [placed, lost] = [all.filter(({ range }) => range), all.filter(({ range }) => !range)];
    return untracked(() => [...placed.sort((a, b) => compareInDocument(a.range!, b.range!)), ...lost]);
  }

  /** The keys of the texts that would be a loss. */
  get unsentKeys(): string[] {
    return findUnsentKeys(this.unsent, (id) => fileStore.document?.comments.getComment(id)?.text);
  }

  get unsentTexts(): string[] {
    return this.unsentKeys.map((key) => this.unsent.get(key)!);
  }

  /** Goes on with comments that were being written in another page, at the selection. */
  @action restoreUnsent(texts: readonly string[]): void {
    for (const text of texts) this.unsent.set(this.addDraft().key, text);
  }

  /**
   * Begins a comment at the selection. Whoever types on in the text, sent or not, must not replace what it is about.
   */
  @action addDraft(): CommentDraft {
    const { from, to } = textToComment();
    if (!editorSelection.caret && editorSelection.findIntersection(to)) editorSelection.setCaret(to);
    return this.#add(new CommentDraft(new KeptPlace(from, to)));
  }

  /**
   * Keeps an unsent text that has lost its field as a new comment about the same place, and returns that. Whoever is
   * writing the text needs a field also for one that is still blank.
   */
  @action turnIntoDraft(key: string, place: KeptPlace, isBeingWritten: boolean): CommentDraft | undefined {
    const text = this.unsent.get(key) ?? "";
    this.unsent.delete(key);
    if (!text.trim() && !isBeingWritten) {
      place.release();
      return undefined;
    }
    const draft = this.#add(new CommentDraft(place, key));
    this.unsent.set(draft.key, text);
    return draft;
  }

  /** The first field of a text is there again. */
  @action putBack(draft: CommentDraft): void {
    this.unsent.set(draft.firstKey!, this.unsent.get(draft.key) ?? "");
    this.dropDraft(draft);
  }

  @action.bound dropDraft(draft: CommentDraft): void {
    draft.release();
    this.unsent.delete(draft.key);
    this.drafts = this.drafts.filter((other) => other !== draft);
  }

  @action #add(draft: CommentDraft): CommentDraft {
    this.#dropBlankDrafts();
    this.drafts = [...this.drafts, draft];
    return draft;
  }

  #dropBlankDrafts(): void {
    for (const draft of this.drafts) if (!this.unsent.get(draft.key)?.trim()) this.dropDraft(draft);
  }
}

export const commentStore = service(CommentStore);

/**
 * Whether a comment begins a thread. The discussion of a tracked change does so once the change is gone, and an answer
 * once the comment that it answers was deleted. The copy of a thread doesn't as long as that is there.
 */
function isThread(comment: CommentNode): boolean {
  if (comment.original) return false;
  if (RevisionCommentIdentity.is(comment)) return comment.hasDiscussion && !isOpenDiscussion(comment);
  return fileStore.document!.comments.getComment(comment.parentComment) === undefined;
}
