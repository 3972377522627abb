import { trackingSwitch } from "@zorvy/document-editor/editing";
import { keepPlaces } from "./keepPlaces.ts";
import type { ReplicaCore } from "./ReplicaCore.ts";

/**
 * The document as it was before others changed it where the user was. What he means for that is done there, as if he hadn't heard of them. So his
 * words and theirs stay, as all do that are written at the same time, and his go along if their paragraph is put elsewhere.
 */
export class FormerVersion {
  /** The latest events that it has, to be set to those that the user makes there. */
  frontier: readonly string[];
  readonly #later: readonly string[];
  readonly #entered: readonly string[];
  /** Whether changes are tracked is what the user sees now, and not what it was then. */
  readonly #letTrack = trackingSwitch.hold();

  /** `follow` brings the model to where the replica is. */
  constructor(
    private readonly core: ReplicaCore,
    frontier: readonly string[],
    private readonly follow: () => void,
  ) {
    this.frontier = this.#entered = frontier;
    this.#later = core.events.after(frontier);
    core.events.takeOut(this.#later);
    follow();
  }

  /** Whether the user has changed something there. */
  get isChanged(): boolean {
    return this.frontier !== this.#entered;
  }

  /** Goes back to the present, with what the user has done since. Returns the others' events. */
  leave(): readonly string[] {
    const { replica, userEdits, events } = this.core;
    const followPlaces = keepPlaces(replica);
    const followParagraph = userEdits.formerPlace.watch(this.frontier);
    userEdits.notePlaces(this.frontier);
    events.putBack(this.#later);
    this.follow();
    this.#letTrack();
    followPlaces();
    followParagraph();
    return this.#later;
  }
}
