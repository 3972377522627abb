import type { Feature } from "@zorvy/editor-shared";
import { ServedFrameStore } from "./ServedFrameStore.ts";
import { sessionFeatures } from "./sessionFeatures.ts";

/** The frame around a document that a server keeps. An editor adds features that only a served page of its own has. */
export class SessionFrameStore extends ServedFrameStore {
  protected readonly ownFeatures: readonly Feature[] = [];

  override start(features: readonly Feature[]): void {
    super.start([...features, ...sessionFeatures, ...this.ownFeatures]);
  }
}
