import type { TreeInstruction } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";
import type { DocumentNode } from "@zorvy/zizove";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { TableColumns } from "./replica/TableColumns.ts";
import type { UserEdits } from "./UserEdits.ts";

/** What an event does that puts something right, or takes back another one of its kind. */
export type Fitting = Partial<Pick<EditEvent<TreeInstruction>, "ops" | "undoOf">>;

/** How often something is put right while nobody edits. */
const MOST_FITTINGS = 5;

/** Finds what doesn't fit once edits have met whose authors didn't know each other's, and what no longer has to be put right. */
export class Fittings {
  /** After how many edits something was put right, and how often. */
  #done = { edits: 0, times: 0 };

  constructor(
    private readonly document: DocumentNode,
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
    private readonly userEdits: UserEdits,
  ) {}

  findNext(): Fitting | undefined {
    const { document, events, replica } = this;
    const undoOf =
      replica.ranges.findNeedless() ??
      replica.threads.findNeedless(document) ??
      replica.results.findNeedless() ??
      replica.common.findNeedless(events)[0] ??
      replica.moves.findNeedless(events)[0] ??
      replica.moves.findDouble(events) ??
      replica.spaced.findNeedless(events)[0] ??
      replica.spaced.findMissing(events) ??
      replica.struck.findNeedless(events)[0] ??
      replica.paragraphs.findReturned(events) ??
      replica.paragraphs.findEmptied(events) ??
      this.userEdits.comments.findUndoneThread(document);
    if (undoOf) return { undoOf };
    const ops = this.#findMisfits();
    return ops.length && !this.#isInVain() ? { ops } : undefined;
  }

  /**
   * Returns the events that have kept a paragraph, a header, a comment or a style, which its author had undone, for what the user has undone now, or
   * put away words for the sake of his.
   */
  findNeedless(): string[] {
    const { events, replica, userEdits } = this;
    const needless = [
      ...replica.findNeedlessStories(),
      ...replica.definitions.findNeedless(),
      ...replica.paragraphs.findNeedless(),
      ...replica.ranges.findKept(events.events),
      ...userEdits.comments.findNeedlessThreads(this.document),
      ...replica.common.findNeedless(events),
      ...replica.moves.findNeedless(events),
      ...replica.spaced.findNeedless(events),
      ...replica.struck.findNeedless(events),
    ];
    return needless.filter((id) => events.get(id) && !events.isUndone(id));
  }

  #findMisfits(): TreeInstruction[] {
    const { document, events, replica } = this;
    const misfits = replica.findMisfits(events);
    if (misfits.length) return misfits;
    return [
      ...replica.definitions.findMisfits((id) => events.isUndone(id)),
      ...replica.ranges.findEmpty((first, second) => events.isKnownTo(first, second)),
      ...replica.ranges.findOverlaid(),
      ...replica.threads.findMisfits(document),
    ];
  }

  /** Pages that come to different results could go on for ever, each answering the other. */
  #isInVain(): boolean {
    const edits = this.events.events.filter(({ id }) => !TableColumns.isFitting(id)).length;
    this.#done = { edits, times: edits === this.#done.edits ? this.#done.times + 1 : 1 };
    return this.#done.times > MOST_FITTINGS;
  }
}
