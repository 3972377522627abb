import {
  type Action,
  accountFeature,
  type Feature,
  FrameStore,
  fileFeature,
  helpFeature,
  updatesFeature,
} from "@zorvy/editor-shared";

/** What only the desktop application can do. */
const DESKTOP_FEATURES = new Set<Feature>([accountFeature, fileFeature, helpFeature, updatesFeature]);

/** The browser would offer to save the page itself, to users who only want to be sure that their work is safe. */
const save: Action = { name: "save", keys: ["Mod+KeyS"], worksAnywhere: true, run() {} };

/** The frame around a document in a browser. */
export class ServedFrameStore extends FrameStore {
  override start(features: readonly Feature[]): void {
    super.start([...features.filter((feature) => !DESKTOP_FEATURES.has(feature)), { actions: [save] }]);
  }
}
