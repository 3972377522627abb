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
import { PreservedRange } from "../editing/PreservedRange.ts";
import { fileStore } from "../FileStore.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { compareInDocument } from "../positions/compareInDocument.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { CommentDraft, findCommentTarget } from "./CommentDraft.ts";
import { isEmptyRange } from "./CommentRangeAnchors.ts";
import { isOpenDiscussion } from "./commentCommands.ts";
import { deleteEmptiedThreads } from "./deleteEmptiedThreads.ts";

/** The comment threads of the document, and text that the user has entered for them but not sent. */
export class CommentStore extends Initable {
  /** Text that hasn't been sent, by the key of a draft or of a thread's input field. */
  readonly unsent = new AtomMap<string, string>();
  @observable.ref accessor drafts: readonly CommentDraft[] = [];
  /** Incremented when an edit has moved nodes, which can change the order of the threads. */
  @observable.ref accessor moves = 0;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterModelChange", ({ command }) => {
      if (command.bundle.some(([op]) => op === TreeOp.Move)) this.moves++;
    });
    editorSelection.onSet(() => this.#dropBlankDrafts());
    // Until the selection leaves, typing can replace the deleted text.
    editorSelection.onLeave((emptied) => {
      const ranges = commandManager.isChanging ? [] : emptied.filter(CommentRangeIdentity.is).filter(isEmptyRange);
      if (ranges.length) deleteEmptiedThreads(ranges);
    });
    reaction(
      () => fileStore.document,
      () => this.drafts.forEach(this.dropDraft),
    );
  }

  /** The first comment of each thread, in document order. Threads whose range was deleted come last. */
  @computed({ equals: compareShallow }) get threads(): readonly CommentNode[] {
    void this.moves;
    const all = [...(fileStore.document?.comments.collection ?? [])].filter(isThread);
    const [placed, lost] = [all.filter(({ range }) => range), all.filter(({ range }) => !range)];
    return untracked(() => [...placed.sort((a, b) => compareInDocument(a.range!, b.range!)), ...lost]);
  }

  /** The keys of texts that would be lost. */
  get unsentKeys(): string[] {
    return findUnsentKeys(this.unsent, (id) => fileStore.document?.comments.getComment(id)?.text);
  }

  get unsentTexts(): string[] {
    return this.unsentKeys.map((key) => this.unsent.get(key)!);
  }

  /** Recreates drafts from a recovery copy at the selection. */
  @action restoreUnsent(texts: readonly string[]): void {
    for (const text of texts) this.unsent.set(this.addDraft().key, text);
  }

  /**
   * Begins a comment at the selection. Replaces the selection by a caret at its end, so that continued typing doesn't
   * replace the commented text.
   */
  @action addDraft(): CommentDraft {
    const { from, to } = findCommentTarget();
    if (!editorSelection.caret && editorSelection.findIntersection(to)) editorSelection.setCaret(to);
    return this.#add(new CommentDraft(new PreservedRange(from, to)));
  }

  /**
   * Turns unsent text whose input field no longer exists into a new comment at the same position, and returns it. Blank
   * text is discarded unless the user is typing in its field.
   */
  @action turnIntoDraft(key: string, position: PreservedRange, isBeingWritten: boolean): CommentDraft | undefined {
    const text = this.unsent.get(key) ?? "";
    this.unsent.delete(key);
    if (!text.trim() && !isBeingWritten) {
      position.release();
      return undefined;
    }
    const draft = this.#add(new CommentDraft(position, key));
    this.unsent.set(draft.key, text);
    return draft;
  }

  /** Moves the text of a draft back to its original input field, which exists again. */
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
 * Whether a comment begins a thread. The discussion of a revision does once the revision is resolved, and an answer
 * does after the comment that it belongs to was deleted. The copy of a thread only does after the original was deleted.
 */
function isThread(comment: CommentNode): boolean {
  if (comment.original) return false;
  if (RevisionCommentIdentity.is(comment)) return comment.hasDiscussion && !isOpenDiscussion(comment);
  return fileStore.document!.comments.getComment(comment.parentComment) === undefined;
}
