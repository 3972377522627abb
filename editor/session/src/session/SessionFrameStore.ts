import type { Feature } from "@zorvy/editor-shared";
import { ServedFrameStore } from "./ServedFrameStore.ts";
import { sessionFeatures } from "./sessionFeatures.ts";

/** The frame around a document that a server keeps. */
export class SessionFrameStore extends ServedFrameStore {
  override start(features: readonly Feature[]): void {
    super.start([...features, ...sessionFeatures]);
  }
}
