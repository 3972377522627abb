import { runInAction, service } from "@zorvy/signals";
import type { EgModelNode } from "./EgModelNode.ts";

/** The nodes that snapshots refer to by number, while one is being read. */
export class EgModelRefStore {
  readonly store = new Map<number, EgModelNode>();

  init(): void {
    runInAction(() => this.store.clear());
  }
}

export const egModelRefStore = service(EgModelRefStore);
