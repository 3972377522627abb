import { type Feature, FrameStore } from "@zorvy/editor-shared";
import { sessionFeatures } from "./sessionFeatures.ts";

/** The frame around a document that a server keeps. */
export class SessionFrameStore extends FrameStore {
  override start(features: readonly Feature[]): void {
    super.start([...features, ...sessionFeatures]);
  }
}
