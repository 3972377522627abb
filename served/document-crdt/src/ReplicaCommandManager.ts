import { CommandManager, type TreeInstruction } from "@zorvy/document-editor/editing";
import { EventIds } from "@zorvy/egwalker";
import { ReplicaCore } from "./ReplicaCore.ts";

/** Records the edits of a document so that they can be merged with concurrent edits of other users. */
export abstract class ReplicaCommandManager extends CommandManager {
  #core: ReplicaCore | undefined;
  #ids: EventIds | undefined;
  #isFollowing = false;

  /** Created with the first edit, because a document that is only read needs no replica. */
  protected get core(): ReplicaCore {
    this.#ids ??= new EventIds();
    this.#core ??= new ReplicaCore(!this.isEGWalkerCommandManager, this.#ids);
    return this.#core;
  }

  /** `undefined` before the first edit. */
  get knownCore(): ReplicaCore | undefined {
    return this.#core;
  }

  /**
   * Discards the replica. The next edit creates a new one from the current document. Event ids continue after those
   * used so far and `others`, because other users still have these events.
   */
  protected forgetCore(others: readonly string[] = []): void {
    this.#ids?.follow([...(this.#core?.events.currentFrontier ?? []), ...others]);
    this.#core = undefined;
  }

  protected override reset(): void {
    super.reset();
    this.forgetCore();
  }

  protected override applyToTree(instruction: TreeInstruction): TreeInstruction {
    const { replica } = this.core;
    if (this.#isFollowing) replica.storeJoined(instruction);
    else replica.load(instruction);
    const rollback = super.applyToTree(instruction);
    replica.storeRemoved(rollback);
    return rollback;
  }

  /** Runs `work`, which updates only the model because the replica already has the changes. */
  protected following(work: () => void): void {
    this.#isFollowing = true;
    try {
      work();
    } finally {
      this.#isFollowing = false;
    }
  }
}
