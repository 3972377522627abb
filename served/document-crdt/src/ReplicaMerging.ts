import { commandManager, type Meaning, Merging, type NodeRef, TreeOp } from "@zorvy/document-editor/editing";
import { mixIds } from "@zorvy/utils";
import { type ModelTreeNode, modelNodeRegistry, TextIdentity, type TextNode } from "@zorvy/zizove";
import { EventCommandManager } from "./EventCommandManager.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/** Files have smaller numbers of their own. Readers know those up to twice the largest one, so that there is room to count on. */
const LEAST_NUMBER = 1e6;
const NUMBERS = 1e9;

/** Answers the commands of a page that keeps its document as one of several replicas. */
export class ReplicaMerging extends Merging {
  get #manager(): EventCommandManager {
    return commandManager.as(EventCommandManager);
  }

  get #replica(): DocumentReplica | undefined {
    return this.#manager.knownCore?.replica;
  }

  override finish(): void {
    this.#manager.finishMerging();
  }

  override note(meaning: Meaning): void {
    commandManager.handle([TreeOp.Empty, meaning]);
  }

  override partStep(): void {
    this.#manager.partStep();
  }

  override keepTurn(): (change: () => unknown) => void {
    return this.#manager.keepTurn();
  }

  /** Others may be giving the next free one to something else at this moment. */
  override chooseNumber(): number {
    return LEAST_NUMBER + Math.floor(Math.random() * NUMBERS);
  }

  override makeAlike<Result>(of: NodeRef, after: NodeRef, work: () => Result): Result {
    const first = mixIds(of, after);
    // What has the same id has to be of the same kind, also where the results differ.
    const draw = (kind: string) => {
      let id = mixIds(first, `qix:${kind}`);
      while (this.#wasUsed(id)) id = mixIds(id, first);
      return id;
    };
    return modelNodeRegistry.drawFrom(draw, work);
  }

  /** Whether a node has the id or is to get it, or one had it that may come back. */
  #wasUsed(id: NodeRef): boolean {
    return modelNodeRegistry.has(id) || modelNodeRegistry.hasReservedId(id) || (this.#replica?.knows(id) ?? false);
  }

  override isApart(text: TextNode): boolean {
    const replica = this.#replica;
    return replica !== undefined && (replica.places.brought === text._id || replica.isBegunBefore(text));
  }

  override isOpenBefore(node: ModelTreeNode): boolean {
    return TextIdentity.is(node) && !TextIdentity.is(node.prevSibling);
  }
}
