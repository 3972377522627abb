import { devtoolsMenuItems } from "../../settings/devtoolsMenuItems.ts";
import { runDevtools } from "../../start/runDevtools.ts";

/** Adds the developer tools to the start window. Returns the function that makes their menu items. */
export function startDevtools(): typeof devtoolsMenuItems {
  runDevtools(async () => (await import("./hubPlugins.ts")).hubPlugins);
  return devtoolsMenuItems;
}
