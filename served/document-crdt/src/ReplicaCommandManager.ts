import { CommandManager, type TreeInstruction } from "@zorvy/document-editor/editing";
import { EventIds } from "@zorvy/egwalker";
import { ReplicaCore } from "./ReplicaCore.ts";

/** Writes to a document so that it can be merged with what others write to theirs at the same time. */
export abstract class ReplicaCommandManager extends CommandManager {
  #core: ReplicaCore | undefined;
  #ids: EventIds | undefined;
  #isFollowing = false;

  /** Made with the first edit. Whoever only reads a document needs no replica. */
  protected get core(): ReplicaCore {
    this.#ids ??= new EventIds();
    this.#core ??= new ReplicaCore(!this.isEGWalkerCommandManager, this.#ids);
    return this.#core;
  }

  /** Nothing before the first edit. */
  get knownCore(): ReplicaCore | undefined {
    return this.#core;
  }

  /**
   * The next edit begins with the document as it is then. Others still have the events before, so that its number is
   * above theirs.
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
    if (this.#isFollowing) replica.keepJoined(instruction);
    else replica.know(instruction);
    const rollback = super.applyToTree(instruction);
    replica.keepRemoved(rollback);
    return rollback;
  }

  /** Runs what changes the model only, as the replica knows it already. */
  protected following(work: () => void): void {
    this.#isFollowing = true;
    try {
      work();
    } finally {
      this.#isFollowing = false;
    }
  }
}
