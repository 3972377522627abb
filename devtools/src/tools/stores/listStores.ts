import { listServices } from "@zorvy/signals/inspecting";
import { DevtoolsLogger } from "../../diagnostics/DevtoolsLogger.ts";
import { DevtoolsHost } from "../../host/DevtoolsHost.ts";
import { DevtoolsSettingsStore } from "../../settings/DevtoolsSettingsStore.ts";
import { FloatingWindows } from "../../windows/FloatingWindows.ts";

/**
 * The names of the page's services by their numbers. There are none in pages that weren't built, which keep those of
 * classes.
 */
declare const SERVICE_NAMES: readonly string[] | undefined;

const names = typeof SERVICE_NAMES === "undefined" ? undefined : SERVICE_NAMES;

/** The tools' own, which change with each look at the others. */
const HIDDEN = [DevtoolsHost, DevtoolsLogger, DevtoolsSettingsStore, FloatingWindows];

export interface Store {
  name: string;
  instance: object;
}

/**
 * The stores that exist now, in the order in which they began. It can be observed. Services that aren't named are just
 * what a feature does while the page lasts.
 */
export function listStores(): Store[] {
  return listServices().flatMap(({ id, className, instance }) => {
    const name = names ? names[id ?? -1] : className;
    return name && !HIDDEN.some((ToolClass) => instance instanceof ToolClass) ? [{ name, instance }] : [];
  });
}
