import { type Feature, saveStateFeature } from "@zorvy/editor-shared";
import { ServedFrameStore } from "./ServedFrameStore.ts";
import { sessionFeatures } from "./sessionFeatures.ts";

/** The frame around a document in an editing session. Each editor adds features of its own in `ownFeatures`. */
export class SessionFrameStore extends ServedFrameStore {
  protected readonly ownFeatures: readonly Feature[] = [];

  override start(features: readonly Feature[]): void {
    const kept = features.filter((feature) => feature !== saveStateFeature);
    super.start([...kept, ...sessionFeatures, ...this.ownFeatures]);
  }
}
