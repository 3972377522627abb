import { bindTable, MessageChannelPort, PortPeer, registerHandlers } from "@zorvy/desktop-ipc";
import {
  applySurfaceChanges,
  type DevtoolsSettingsData,
  type DevtoolsSurface,
  defaultDevtoolsSettings,
  devtoolsChannels,
  migrateDevtoolsSettings,
  portConfirmation,
  WINDOW_PORT_CHANNEL,
} from "@zorvy/desktop-ipc/devtools";

const KEY = "zrv-devtools-settings";

/**
 * Replaces the application's main process in a web page: handles the tools' requests for their settings, which are
 * stored in the browser for all web pages of the site. All other requests fail. The tools are on by default.
 */
export function keepSettingsInBrowser(surface: DevtoolsSurface): void {
  let revision = 0;
  const settings = () => migrateDevtoolsSettings(readStored()) ?? defaultDevtoolsSettings(true);
  const state = () => ({ revision, settings: settings(), surface, loadError: null, activeAuthEnvironment: null });
  const keep = (changed: DevtoolsSettingsData) => {
    localStorage.setItem(KEY, JSON.stringify(changed));
    revision++;
    return state();
  };
  window.addEventListener("message", ({ source, data, ports: [end] }) => {
    if (source !== window || data?.channel !== WINDOW_PORT_CHANNEL || !end) return;
    const port = new MessageChannelPort(end);
    const peer = new PortPeer();
    port.postMessage(portConfirmation);
    peer.attach(port);
    registerHandlers(bindTable(devtoolsChannels(), peer.createAdapter()), {
      Connect: (_, ok) => ok(state()),
      SetEnabled: (enabled, ok) => ok(keep({ ...settings(), enabled })),
      Reset: (_, ok) => ok(keep(defaultDevtoolsSettings(settings().enabled))),
      Change(change, ok, fail) {
        if (change.kind !== "surface") return fail("unavailable");
        const { surfaces, ...others } = settings();
        const changed = applySurfaceChanges(surfaces[surface], change.changes);
        return ok(keep({ ...others, surfaces: { ...surfaces, [surface]: changed } }));
      },
    });
  });
}

function readStored(): unknown {
  try {
    return JSON.parse(localStorage.getItem(KEY) ?? "null");
  } catch {
    return undefined;
  }
}
