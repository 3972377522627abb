import { service } from "@zorvy/signals";
import { bindTable } from "../endpoints/endpointTable.ts";
import { type EditorWindowChannels, editorWindowChannels } from "../tables/editorWindowChannels.ts";
import { type FeatureFlagsChannels, featureFlagsChannels } from "../tables/featureFlagsChannels.ts";
import { type LandingWindowChannels, landingWindowChannels } from "../tables/landingWindowChannels.ts";
import { sharedStateSnapshotRequests } from "../tables/sharedChannels.ts";
import { type TallyoChannels, tallyoChannels } from "../tables/tallyoChannels.ts";
import { type PageWindow, WindowPorts } from "./WindowPorts.ts";

export const windowPorts = service(WindowPorts);

/** The main process's end of an editor window's endpoints. End it with `releaseChannelTable`, as all tables here. */
export function editorWindowAPI(window: PageWindow): EditorWindowChannels {
  const adapter = windowPorts.makeAdapter(window, {
    requestTimeouts: {
      asset: 60_000,
      "file:finish-edits": 5_000,
      "file-recovery:capture": 60_000,
      "print:snapshot": 120_000,
      "print:render-pdf": 300_000,
    },
    stateSnapshotRequests: {
      ...sharedStateSnapshotRequests,
      "file-recovery:status-changed": "file-recovery:get-status",
    },
  });
  return bindTable(editorWindowChannels(), adapter);
}

/** The main process's end of the start window's endpoints. */
export function landingWindowAPI(window: PageWindow): LandingWindowChannels {
  const adapter = windowPorts.makeAdapter(window, {
    stateSnapshotRequests: {
      ...sharedStateSnapshotRequests,
      "file-recovery:drafts-changed": "file-recovery:list-drafts",
    },
  });
  return bindTable(landingWindowChannels(), adapter);
}

/** The main process's end of a window's feature flags. */
export function featureFlagsAPI(window: PageWindow): FeatureFlagsChannels {
  const adapter = windowPorts.makeAdapter(window, {
    askTimeoutMs: 10_000,
    stateSnapshotRequests: { "feature-flags:changed": "feature-flags:connect" },
  });
  return bindTable(featureFlagsChannels(), adapter);
}

/** The main process's end of a window's analytics events. */
export function tallyoAPI(window: PageWindow): TallyoChannels {
  return bindTable(tallyoChannels(), windowPorts.makeAdapter(window));
}
