import { applySelectionInstruction, editorSelection } from "@zorvy/document-editor/editing";
import type { Place } from "./FormerPlace.ts";
import { keepPlaces } from "./keepPlaces.ts";
import type { ReplicaCore } from "./ReplicaCore.ts";

/**
 * The document as it was before others changed it where the user was. What he means for that is done there, as if he hadn't heard of them. So his
 * words and theirs stay, as all do that are written at the same time, and his go along if their paragraph is put elsewhere.
 */
export class FormerVersion {
  /** The latest events that it has. */
  readonly frontier: readonly string[];
  readonly #later: readonly string[];

  /** `follow` brings the model to where the replica is. */
  constructor(
    private readonly core: ReplicaCore,
    { frontier, selection, isGone }: Place,
    private readonly follow: () => void,
  ) {
    this.frontier = frontier;
    this.#later = core.events.after(frontier);
    core.events.takeOut(this.#later);
    follow();
    applySelectionInstruction(selection);
    // What went with its paragraph isn't there for him to replace.
    if (isGone) editorSelection.setCaret(editorSelection.first.from);
  }

  /** Goes back to the present, with what the user has done since. Returns the others' events. */
  leave(frontier: readonly string[]): readonly string[] {
    const { replica, userEdits, events } = this.core;
    const followPlaces = keepPlaces(replica);
    const followParagraph = userEdits.formerPlace.watch(frontier);
    userEdits.notePlaces();
    events.putBack(this.#later);
    this.follow();
    followPlaces();
    followParagraph();
    return this.#later;
  }
}
