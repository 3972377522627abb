import {
  type Action,
  accountFeature,
  type Feature,
  FrameStore,
  fileFeature,
  helpFeature,
  updatesFeature,
} from "@zorvy/editor-shared";
import { saveCopyFeature } from "../copies/saveCopyFeature.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { shareFeature } from "../hostFrame/shareFeature.ts";
import { telemetryChannel } from "../hostFrame/TelemetryChannel.ts";
import { frameGuest } from "./FrameGuest.ts";

/** What only the desktop application can do. */
const DESKTOP_FEATURES = new Set<Feature>([accountFeature, fileFeature, helpFeature, updatesFeature]);

/** The browser would offer to save the page itself, to users who only want to be sure that their work is safe. */
const save: Action = { name: "save", keys: ["Mod+KeyS"], worksAnywhere: true, run() {} };

/** What a page has in the frame of another one. */
const FRAMED_FEATURES: readonly Feature[] = [shareFeature, saveCopyFeature, { services: [frameGuest] }];

/** The frame around a document in a browser. */
export class ServedFrameStore extends FrameStore {
  override start(features: readonly Feature[]): void {
    const served = features.filter((feature) => !DESKTOP_FEATURES.has(feature));
    const framed = hostFrame().api ? FRAMED_FEATURES : [];
    super.start([...served, { actions: [save], services: [telemetryChannel] }, ...framed]);
  }
}
