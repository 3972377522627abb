import { FeatureFlagKey } from "@zorvy/constants";
import { featureFlags } from "@zorvy/editor-shared";
import { Initable, service } from "@zorvy/signals";
import { type ModelTreeNode, modelNodeRegistry, nodesBetween } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { type Command, TreeOp } from "../instructions/Instruction.ts";
import { debugNodeProjection } from "./debugNodeProjection.ts";

type NodeDescription = ReturnType<typeof debugNodeProjection>;
/** "node:add" has the data of a node as its argument, "node:delete" the id. */
type NodeEvent = "node:add" | "node:delete";

/**
 * Gives tests and developer tools access to the nodes of the document as plain data, and notifies them when nodes are
 * added or deleted.
 */
export class NodeLookupService extends Initable {
  #hasTelemetry = false;
  readonly #listeners: Record<NodeEvent, Set<(payload: unknown) => void>> = {
    "node:add": new Set(),
    "node:delete": new Set(),
  };

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterModelChange", ({ command }) => {
      if (!this.#hasTelemetry) return;
      const { nodes, ids } = addedAndDeletedIn(command.bundle);
      for (const listener of this.#listeners["node:add"]) for (const node of nodes) listener(node);
      for (const listener of this.#listeners["node:delete"]) for (const id of ids) listener(id);
    });
  }

  getNodeById(id: string): NodeDescription | undefined {
    const node = modelNodeRegistry.get(id);
    return node && debugNodeProjection(node);
  }

  /**
   * Finds nodes in the body, then in headers and footers. `describeNodes` is faster, because this creates a description
   * of each node.
   */
  async getNodesBy(test: (node: NodeDescription) => boolean | Promise<boolean>): Promise<NodeDescription[]> {
    const nodes = this.describeNodes(() => true);
    const verdicts = await Promise.all(nodes.map((node) => test(node)));
    return nodes.filter((_, index) => verdicts[index]);
  }

  describeNodes(test: (node: ModelTreeNode) => boolean): NodeDescription[] {
    const { document } = commandManager;
    return [document, ...document.traversableRoots]
      .flatMap((root) => [root, ...nodesBetween(root.head!, root.tail!)])
      .filter((node) => !node.isSynthetic && test(node))
      .map(debugNodeProjection);
  }

  on(event: NodeEvent, listener: (payload: unknown) => void): void {
    this.#listeners[event].add(listener);
  }

  off(event: NodeEvent, listener: (payload: unknown) => void): void {
    this.#listeners[event].delete(listener);
  }

  /**
   * Starts notifying listeners. Also turns off simplified rendering during edits, because tests compare the final
   * pages.
   */
  enableTelemetry(): void {
    featureFlags.overrideFlagsSet.add(FeatureFlagKey.RENDERING_DEGRADATION_OFF);
    this.#hasTelemetry = true;
  }

  /** Removes all listeners. */
  disableTelemetry(): void {
    featureFlags.overrideFlagsSet.delete(FeatureFlagKey.RENDERING_DEGRADATION_OFF);
    for (const listeners of Object.values(this.#listeners)) listeners.clear();
    this.#hasTelemetry = false;
  }
}

export const nodeLookupService = service(NodeLookupService);

/** Returns the data of the nodes that a command has inserted, and the ids of those that it has deleted. */
export function addedAndDeletedIn(bundle: Command["bundle"]) {
  return {
    nodes: bundle.flatMap((instruction) => (instruction[0] === TreeOp.Insert ? [instruction[2]] : [])),
    ids: bundle.flatMap((instruction) => (instruction[0] === TreeOp.Delete ? [instruction[1]] : [])),
  };
}
