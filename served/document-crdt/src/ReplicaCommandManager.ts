import { CommandManager, deletionOf, secondHalfOf, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { EventIds } from "@zorvy/egwalker";
import { type ModelTreeNode, modelNodeRegistry, ParagraphIdentity, TextIdentity } from "@zorvy/zizove";
import { ReplicaCore } from "./ReplicaCore.ts";

/** Writes to a document so that it can be merged with what others write to theirs at the same time. */
export abstract class ReplicaCommandManager extends CommandManager {
  #core: ReplicaCore | undefined;
  #ids: EventIds | undefined;
  #isFollowing = false;

  /** Made with the first edit. Whoever only reads a document needs no replica. */
  protected get core(): ReplicaCore {
    this.#ids ??= new EventIds();
    this.#core ??= new ReplicaCore(this.document, !this.isEGWalkerCommandManager, this.#ids);
    return this.#core;
  }

  /** Nothing before the first edit. */
  get knownCore(): ReplicaCore | undefined {
    return this.#core;
  }

  /** The next edit begins with the document as it is then. Others still have the events before, so that its number is above theirs. */
  protected forgetCore(others: readonly string[] = []): void {
    this.#ids?.follow([...(this.#core?.events.currentFrontier ?? []), ...others]);
    this.#core = undefined;
  }

  protected override reset(): void {
    super.reset();
    this.forgetCore();
  }

  /**
   * At its end, a paragraph is cut before an empty text, which has a place among the letters that others write there, and goes at once.
   * So the lines of each user stay together. The next one is no part of a paragraph that is gone, which may come back elsewhere.
   */
  override split(next: ModelTreeNode): void {
    const { parent } = next;
    if (next !== parent!.tail || !ParagraphIdentity.is(parent)) {
      super.split(next);
      return;
    }
    if (this.#core?.replica.isLeftOver(parent._id)) {
      const _id = modelNodeRegistry.getNextId();
      this.handle([TreeOp.Insert, parent._id, { ...secondHalfOf(parent, _id), _id }]);
      return;
    }
    const last = next.prevSibling!;
    const id = modelNodeRegistry.getNextId();
    if (TextIdentity.is(last)) this.handle([TreeOp.SplitText, last._id, id, last.length]);
    else this.handle([TreeOp.Insert, last._id, { _typeName: TextIdentity._typeName, _id: id }]);
    const end = last.nextSibling!;
    super.split(end);
    this.handle(deletionOf(end));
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
