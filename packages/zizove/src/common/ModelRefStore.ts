import { service } from "@zorvy/signals";
import type { ModelNode } from "./ModelNode.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/** The nodes that snapshots refer to by number, while one is being read. */
export class ModelRefStore {
  readonly nodes: ModelNode[] = [];
  readonly bodies: Snapshot[] = [];

  clear(): void {
    this.nodes.length = 0;
    this.bodies.length = 0;
  }
}

export const modelRefStore = service(ModelRefStore);
