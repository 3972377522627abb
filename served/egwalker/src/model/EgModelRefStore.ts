import { runInAction, service } from "@zorvy/signals";
import type { EgModelNode } from "./EgModelNode.ts";

/** The shared nodes of the snapshot that is being read, by their number. */
export class EgModelRefStore {
  readonly store = new Map<number, EgModelNode>();

  init(): void {
    runInAction(() => this.store.clear());
  }
}

export const egModelRefStore = service(EgModelRefStore);
