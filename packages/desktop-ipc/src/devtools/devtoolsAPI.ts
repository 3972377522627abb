import { bindTable } from "../endpoints/endpointTable.ts";
import type { PageWindow } from "../window/WindowPorts.ts";
import { windowPorts } from "../window/windowAPI.ts";
import { type DevtoolsChannels, devtoolsChannels } from "./devtoolsChannels.ts";

/** Binds the endpoints of a window's developer tools in the main process. */
export function devtoolsAPI(window: PageWindow): DevtoolsChannels {
  const adapter = windowPorts.makeAdapter(window, {
    stateSnapshotRequests: { "devtools:changed": "devtools:connect" },
  });
  return bindTable(devtoolsChannels(), adapter);
}
