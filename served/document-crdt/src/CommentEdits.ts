import { type NodeRef, REMOVED, type TreeInstruction, TreeOp, writtenText } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";
import { type CommentNode, CommentRangeIdentity, type DocumentNode } from "@zorvy/zizove";
import type { LostText } from "./LostText.ts";
import { TableColumns } from "./replica/TableColumns.ts";

type DocumentEvent = EditEvent<TreeInstruction>;

/**
 * Knows in which events the user has edited comments, and so what he loses when others delete them without having read it. Also sees to it
 * that a comment stays for the answers of others when its author undoes it.
 */
export class CommentEdits {
  /** The events that have undone such comments, and have been undone for that. */
  readonly #restored = new Set<string>();
  /** The ids of the events by the comment, the latest last. */
  readonly #edits = new Map<NodeRef, string[]>();
  /** The comments that the user has undone, by the events that have done so. */
  readonly #undone = new Map<string, NodeRef>();

  constructor(private readonly events: EventManager<TreeInstruction, never>) {}

  /** Has to be told of each event of the user, those of undo and redo too. */
  note(event: DocumentEvent): void {
    const { id, ops = [], undoOf = "" } = event;
    this.#undone.delete(undoOf);
    const [thread] = this.#commentsUndoneBy(event);
    if (thread) this.#undone.set(id, thread);
    for (const [op, comment, path] of ops) {
      if (op !== TreeOp.Update || path.at(-1) !== "lastEditDate") continue;
      this.#edits.set(comment, [...(this.#edits.get(comment) ?? []), id]);
    }
  }

  /** Returns what the user has written last into each comment that is gone, unless somebody has deleted it who knew that. */
  takeLost({ comments }: DocumentNode): LostText[] {
    return [...this.#edits].flatMap(([comment, ids]) => {
      if (comments.getComment(comment)) return [];
      this.#edits.delete(comment);
      const { events } = this.events;
      const last = events.findLast(({ id }) => ids.includes(id) && !this.events.isUndone(id));
      if (!last) return [];
      const isKnown = ({ id }: DocumentEvent) => this.events.isKnownTo(last.id, id);
      if (events.some((event) => isKnown(event) && this.#hasPlaced(event, comment))) return [];
      const text = writtenText(last.ops!);
      return {
        thing: "comment",
        text,
        get isBack() {
          return comments.getComment(comment)?.text.includes(text) ?? false;
        },
      };
    });
  }

  /** Returns whether a comment is there that the user has undone since the last call. It stays for the answers of others. */
  takeKept({ comments }: DocumentNode): boolean {
    const kept = [...this.#undone].filter(([, comment]) => comments.getComment(comment));
    for (const [event] of kept) this.#undone.delete(event);
    return kept.length > 0;
  }

  /** Returns an event that has undone a comment with answers, and nothing else. Each is returned once. */
  findUndoneThread({ comments }: DocumentNode): string | undefined {
    const lost = new Set<NodeRef | undefined>();
    for (const { parentComment } of comments.collection)
      if (!comments.getComment(parentComment)) lost.add(parentComment);
    lost.delete(undefined);
    if (!lost.size) return undefined;
    const isWanted = (event: DocumentEvent) =>
      !this.#restored.has(event.id) && lost.has(this.#commentsUndoneBy(event)[0]);
    const undone = this.events.events.findLast(isWanted)?.id;
    if (undone) this.#restored.add(undone);
    return undone;
  }

  /** Returns the events that have kept a comment for answers that are gone. */
  findNeedlessThreads({ comments }: DocumentNode): string[] {
    return this.events.events.flatMap(({ id, undoOf }) => {
      const undone = TableColumns.isFitting(id) && undoOf !== undefined ? this.events.get(undoOf) : undefined;
      const [thread, ...answers] = undone ? this.#commentsUndoneBy(undone) : [];
      const isKeeping = ({ _id, parentComment }: CommentNode) => parentComment === thread && !answers.includes(_id);
      return thread && ![...comments.collection].some(isKeeping) ? id : [];
    });
  }

  #commentsUndoneBy(event: DocumentEvent): NodeRef[] {
    let [isUndone, made]: [boolean, DocumentEvent | undefined] = [false, event];
    for (; made?.undoOf !== undefined; made = this.events.get(made.undoOf)) isUndone = !isUndone;
    return isUndone ? commentsBegunBy(made?.ops ?? []) : [];
  }

  /** Whether a user has put a comment into the document with an event, or taken it out. */
  #hasPlaced({ id, undoOf, ops = [] }: DocumentEvent, comment: NodeRef): boolean {
    if (TableColumns.isFitting(id)) return false;
    const undone = undoOf === undefined ? undefined : this.events.get(undoOf);
    if (undone) return this.#hasPlaced(undone, comment);
    return ops.some(([op, , path]) => op === TreeOp.Update && path[0] === "comments" && path.at(-1) === comment);
  }
}

/** The comments that instructions put into the document, if that is all they do. The first may begin a thread. */
function commentsBegunBy(edits: readonly TreeInstruction[]): NodeRef[] {
  const begun = edits.flatMap(([op, , path, value]) =>
    op === TreeOp.Update && path[0] === "comments" && value !== REMOVED ? path.at(-1)! : [],
  );
  // Nothing is left of a text that was cut at its start.
  const emptied = new Set(edits.flatMap((edit) => (edit[0] === TreeOp.SplitText && !edit[3] ? edit[1] : [])));
  const isAboutThem = (edit: TreeInstruction) => {
    switch (edit[0]) {
      case TreeOp.Update:
        return begun.includes(edit[2].at(-1)!);
      case TreeOp.Insert:
        return edit[2]._typeName.startsWith(CommentRangeIdentity._typeName);
      case TreeOp.Delete:
        return emptied.has(edit[1]);
      // What others had cut is joined at the end of the command. Only texts have a length.
      case TreeOp.Union:
        return edit[3] !== undefined;
      default:
        return edit[0] === TreeOp.SplitText;
    }
  };
  return edits.every(isAboutThem) ? begun : [];
}
