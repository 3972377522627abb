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
import { hostNotifier } from "./HostNotifier.ts";

/** Features that only the desktop application has. */
const DESKTOP_FEATURES = new Set<Feature>([accountFeature, fileFeature, helpFeature, updatesFeature]);

/** Replaces the browser's own command, which would save the web page when the user means to save the document. */
const save: Action = { name: "save", keys: ["Mod+KeyS"], worksAnywhere: true, run() {} };

/** The additional features of a web page in a host's frame. */
const FRAMED_FEATURES: readonly Feature[] = [shareFeature, saveCopyFeature, { services: [hostNotifier] }];

export class ServedFrameStore extends FrameStore {
  override start(features: readonly Feature[]): void {
    const served = features.filter((feature) => !DESKTOP_FEATURES.has(feature));
    const framed = hostFrame().api ? FRAMED_FEATURES : [];
    super.start([...served, { actions: [save], services: [telemetryChannel] }, ...framed]);
  }
}
