import { listServices } from "@zorvy/signals/inspecting";
import { DevtoolsLogger } from "../../diagnostics/DevtoolsLogger.ts";
import { DevtoolsHost } from "../../host/DevtoolsHost.ts";
import { DevtoolsSettingsStore } from "../../settings/DevtoolsSettingsStore.ts";
import { FloatingWindows } from "../../windows/FloatingWindows.ts";

/** The names of services by id, which the build inserts. In development, the names of the classes are used. */
declare const SERVICE_NAMES: readonly string[] | undefined;

const names = typeof SERVICE_NAMES === "undefined" ? undefined : SERVICE_NAMES;

/** The developer tools' own stores, which change whenever the others are shown. */
const HIDDEN = [DevtoolsHost, DevtoolsLogger, DevtoolsSettingsStore, FloatingWindows];

export interface Store {
  name: string;
  instance: object;
}

/**
 * Returns the existing stores in the order of their creation. Observable. Services without a name are left out, as they
 * have no state to show.
 */
export function listStores(): Store[] {
  return listServices().flatMap(({ id, className, instance }) => {
    const name = names ? names[id ?? -1] : className;
    return name && !HIDDEN.some((ToolClass) => instance instanceof ToolClass) ? [{ name, instance }] : [];
  });
}
