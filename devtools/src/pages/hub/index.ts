import { devtoolsMenuItems } from "../../settings/devtoolsMenuItems.ts";
import { runDevtools } from "../../start/runDevtools.ts";

/** Lets a developer look into the start window. Returns the developer's entries for its menu. */
export function startDevtools(): typeof devtoolsMenuItems {
  runDevtools(async () => (await import("./hubPlugins.ts")).hubPlugins);
  return devtoolsMenuItems;
}
