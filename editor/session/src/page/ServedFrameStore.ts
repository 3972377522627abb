import {
  type Action,
  accountFeature,
  type Feature,
  FrameStore,
  fileFeature,
  helpFeature,
  updatesFeature,
} from "@zorvy/editor-shared";
import { frameFeature } from "../copies/saveCopyFeature.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { telemetryChannel } from "../hostFrame/TelemetryChannel.ts";

/** What only the desktop application can do. */
const DESKTOP_FEATURES = new Set<Feature>([accountFeature, fileFeature, helpFeature, updatesFeature]);

/** The browser would offer to save the page itself, to users who only want to be sure that their work is safe. */
const save: Action = { name: "save", keys: ["Mod+KeyS"], worksAnywhere: true, run() {} };

/** The frame around a document in a browser. */
export class ServedFrameStore extends FrameStore {
  override start(features: readonly Feature[]): void {
    const served = features.filter((feature) => !DESKTOP_FEATURES.has(feature));
    const framed = hostFrame().api ? [frameFeature] : [];
    super.start([...served, { actions: [save], services: [telemetryChannel] }, ...framed]);
  }
}
