/*
 * Renders the developer tools in an element of their own at the end of the body. The banner is
 * there as long as this is mounted, while the overlay and the plugins come and go with
 * `preferencesReady`. An effect loads the plugins, and its cleanup destroys the floating windows
 * and the host, so both switching off and unmounting stop them.
 */
import { service } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { createRoot } from "react-dom/client";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";
import { devtools } from "../host/DevtoolsHost.ts";
import type { Plugin } from "../host/Plugin.ts";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";
import { DevtoolsOverlay } from "../windows/DevtoolsOverlay.tsx";
import { floatingWindows } from "../windows/FloatingWindows.ts";
import { DiagnosticsBanner } from "./DiagnosticsBanner.tsx";

type LoadPlugins = () => Promise<readonly Plugin[]>;

/** Adds the developer tools to the document's body. Returns a function that removes them. */
export function mountDevtools(loadPlugins: LoadPlugins): () => void {
  const place = document.createElement("div");
  place.className = "zrv-devtools";
  place.dataset.zorvyDevtools = "";
  // An open modal dialog hides all elements from screen readers except those with `aria-live`.
  place.ariaLive = "off";
  document.body.append(place);
  const root = createRoot(place);
  root.render(<Devtools loadPlugins={loadPlugins} />);
  return () => {
    root.unmount();
    place.remove();
  };
}

const Devtools = observer(({ loadPlugins }: { loadPlugins: LoadPlugins }) => (
  <>
    <DiagnosticsBanner />
    {devtoolsSettingsStore.preferencesReady && <Tools loadPlugins={loadPlugins} />}
  </>
));

function Tools({ loadPlugins }: { loadPlugins: LoadPlugins }) {
  useEffect(() => start(loadPlugins), [loadPlugins]);
  return <DevtoolsOverlay />;
}

function start(loadPlugins: LoadPlugins): () => void {
  // Loading may end after the cleanup has run. The flag then keeps the plugins from starting in a
  // host that this cleanup would no longer destroy.
  let isWanted = true;
  loadPlugins().then(
    (plugins) => {
      devtoolsLogger.clear({ code: "load-failed" });
      if (isWanted) devtools.load(plugins);
    },
    (error) => devtoolsLogger.report("load-failed", error),
  );
  return () => {
    isWanted = false;
    try {
      service.destroy(floatingWindows, devtools);
      // Reached only if nothing threw, so an earlier failure to dispose is forgotten after a
      // success.
      devtoolsLogger.clear({ code: "dispose-failed" });
    } catch (error) {
      devtoolsLogger.report("dispose-failed", error);
    }
  };
}
