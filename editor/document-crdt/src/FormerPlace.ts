import {
  currentSelection,
  editorSelection,
  followSelection,
  type NodeRef,
  paragraphOf,
  type TreeInstruction,
  type UpdateSelection,
} from "@zorvy/document-editor/editing";
import type { EventManager } from "@zorvy/egwalker";
import { modelNodeRegistry } from "@zorvy/zizove";
import type { DocumentReplica, KeptSelection } from "./replica/DocumentReplica.ts";

/** Where the user was, and the latest events that he knew. */
export interface Place {
  readonly selection: UpdateSelection;
  readonly frontier: readonly string[];
  readonly kept: KeptSelection;
  readonly paragraphs: readonly NodeRef[];
}

/**
 * Knows where the user was when others deleted the paragraph, or cut it out to put it elsewhere. His caret has come to stand in another one then,
 * and until he goes somewhere himself, nothing that he types is meant for that.
 */
export class FormerPlace {
  #watched: Place | undefined;
  #isGone = false;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Nothing where his paragraph is still there. */
  get place(): Place | undefined {
    return this.#isGone ? this.#watched : undefined;
  }

  /**
   * To be called before others' events are merged, which may be those that follow an older version. What it returns has to be called once the
   * selection has followed, and leads that back to its paragraph if it is there again.
   */
  watch(frontier: readonly string[] = this.events.currentFrontier): () => void {
    this.#watched ??= this.#present(frontier);
    return () => this.#follow();
  }

  /** The user has gone elsewhere. */
  leave(): void {
    this.#watched?.kept.release();
    this.#watched = undefined;
    this.#isGone = false;
  }

  #follow(): void {
    const [place, wasGone] = [this.#watched, this.#isGone];
    if (!place) return;
    // A paragraph that was joined with another one is still there.
    this.#isGone = !place.paragraphs.some((id) => modelNodeRegistry.hasInModel(id) || this.replica.isJoined(id));
    if (this.#isGone) return;
    if (wasGone) followSelection(place.kept.get());
    this.leave();
  }

  #present(frontier: readonly string[]): Place {
    const selection = currentSelection();
    const { first, last } = editorSelection;
    const paragraphs = [first.from, last.to].map((end) => paragraphOf(end)._id);
    return { selection, frontier, paragraphs, kept: this.replica.keepSelection(selection, true) };
  }
}
