import { type Feature, saveStateFeature } from "@zorvy/editor-shared";
import { ServedFrameStore } from "./ServedFrameStore.ts";
import { sessionFeatures } from "./sessionFeatures.ts";

/** The frame around a document that a server keeps. An editor adds features that only a served page of its own has. */
export class SessionFrameStore extends ServedFrameStore {
  protected readonly ownFeatures: readonly Feature[] = [];

  override start(features: readonly Feature[]): void {
    const kept = features.filter((feature) => feature !== saveStateFeature);
    super.start([...kept, ...sessionFeatures, ...this.ownFeatures]);
  }
}
