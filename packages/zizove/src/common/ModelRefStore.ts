import { service } from "@zorvy/signals";
import type { ModelNode } from "./ModelNode.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/** The shared nodes of the snapshot that is being read, by the numbers that `_ref` contains. */
export class ModelRefStore {
  readonly nodes: ModelNode[] = [];
  readonly bodies: Snapshot[] = [];

  clear(): void {
    this.nodes.length = 0;
    this.bodies.length = 0;
  }
}

export const modelRefStore = service(ModelRefStore);
