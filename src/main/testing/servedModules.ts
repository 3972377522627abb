import { existsSync, readFileSync } from "node:fs";
import { resolve } from "node:path";
import { assert } from "@zorvy/utils";
import type { DrivenWindow } from "./DrivenWindow.ts";

/** What only pages of a server need. */
const SERVED = /(served|devtools)\//;

/**
 * Returns which modules a window has loaded that only pages of a server need. For a window with a local file, there are
 * none.
 */
export async function servedModules(window: DrivenWindow): Promise<string[]> {
  // A page of a server also fetches what it may need without a network, after a while. That doesn't run.
  const addresses = await window.evaluate<string[]>(
    `performance.getEntriesByType("resource").flatMap((entry) => (entry.initiatorType === "fetch" ? [] : entry.name))`,
  );
  assert(addresses.length < 250, "The browser has noted only the first 250 files of the window");
  const scripts = addresses.map((address) => new URL(address).pathname).filter((path) => path.endsWith(".js"));
  const modules = scripts.flatMap(modulesIn);
  assert(modules.length, "No module of the window is known");
  return modules.filter((module) => SERVED.test(module));
}

/** The modules in a file of the built pages. The few lines of the bundler's own have no map. */
function modulesIn(path: string): string[] {
  const map = resolve(`dist/renderer${path}.map`);
  return existsSync(map) ? JSON.parse(readFileSync(map, "utf8")).sources : [];
}
