import {
  currentSelection,
  editorSelection,
  followSelection,
  type NodeRef,
  paragraphOf,
  selectedWords,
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
  /** What he had selected. Nothing of a caret. */
  readonly words: string;
  /** Whether others have taken the paragraphs away. */
  isGone: boolean;
}

/**
 * Knows where the user was when others deleted the paragraph, or cut it out to put it elsewhere. His caret has come to stand in another one then,
 * and until he goes somewhere himself, nothing that he types is meant for that. Nor is it meant for what others have written into the words that he
 * had selected, or in their place.
 */
export class FormerPlace {
  #watched: Place | undefined;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Nothing where all is as he has left it. */
  get place(): Place | undefined {
    const place = this.#watched;
    return place?.isGone || (place?.words && place.words !== selectedWords()) ? place : undefined;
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
  }

  #follow(): void {
    const place = this.#watched;
    if (!place) return;
    const wasGone = place.isGone;
    // A paragraph that was joined with another one is still there.
    place.isGone = !place.paragraphs.some((id) => modelNodeRegistry.hasInModel(id) || this.replica.isJoined(id));
    if (place.isGone) return;
    if (wasGone) followSelection(place.kept.get());
    if (!place.words) this.leave();
  }

  #present(frontier: readonly string[]): Place {
    const selection = currentSelection();
    const { first, last } = editorSelection;
    const paragraphs = [first.from, last.to].map((end) => paragraphOf(end)._id);
    return {
      selection,
      frontier,
      paragraphs,
      words: selectedWords(),
      isGone: false,
      kept: this.replica.keepSelection(selection, true),
    };
  }
}
