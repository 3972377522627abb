import { service } from "@zorvy/signals";
import { bindTable } from "../endpoints/endpointTable.ts";
import { type EditorWindowChannels, editorWindowChannels } from "../tables/editorWindowChannels.ts";
import { type FeatureFlagsChannels, featureFlagsChannels } from "../tables/featureFlagsChannels.ts";
import { type LandingWindowChannels, landingWindowChannels } from "../tables/landingWindowChannels.ts";
import { sharedStateSnapshotRequests } from "../tables/sharedChannels.ts";
import { type TallyoChannels, tallyoChannels } from "../tables/tallyoChannels.ts";
import { type PageWindow, WindowPorts } from "./WindowPorts.ts";

export const windowPorts = service(WindowPorts);

/**
 * Binds the endpoints of an editor window in the main process. Like all tables here, the result must be destroyed with
 * `releaseChannelTable`.
 */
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

/** Binds the endpoints of the start window in the main process. */
export function landingWindowAPI(window: PageWindow): LandingWindowChannels {
  const adapter = windowPorts.makeAdapter(window, {
    stateSnapshotRequests: {
      ...sharedStateSnapshotRequests,
      "file-recovery:drafts-changed": "file-recovery:list-drafts",
    },
  });
  return bindTable(landingWindowChannels(), adapter);
}

/** Binds the endpoints for feature flags in the main process. */
export function featureFlagsAPI(window: PageWindow): FeatureFlagsChannels {
  const adapter = windowPorts.makeAdapter(window, {
    askTimeoutMs: 10_000,
    stateSnapshotRequests: { "feature-flags:changed": "feature-flags:connect" },
  });
  return bindTable(featureFlagsChannels(), adapter);
}

/** Binds the endpoint for usage events in the main process. */
export function tallyoAPI(window: PageWindow): TallyoChannels {
  return bindTable(tallyoChannels(), windowPorts.makeAdapter(window));
}
