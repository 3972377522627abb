import { existsSync, readFileSync } from "node:fs";
import { resolve } from "node:path";
import { assert } from "@zorvy/utils";
import type { DrivenWindow } from "./DrivenWindow.ts";

/** Modules that only web pages loaded from a server need. */
const SERVED = /(served|devtools)\//;

/**
 * Returns the loaded modules of a window that only web pages from a server need. For a window with a local file, there
 * are none.
 */
export async function findServerModules(window: DrivenWindow): Promise<string[]> {
  // After a while, a web page from a server also downloads scripts for later use without a network. They aren't
  // executed, so they don't count.
  const addresses = await window.evaluate<string[]>(
    `performance.getEntriesByType("resource").flatMap((entry) => (entry.initiatorType === "fetch" ? [] : entry.name))`,
  );
  assert(addresses.length < 250, "The browser has noted only the first 250 files of the window");
  const scripts = addresses.map((address) => new URL(address).pathname).filter((path) => path.endsWith(".js"));
  const modules = scripts.flatMap(modulesIn);
  assert(modules.length, "No module of the window is known");
  return modules.filter((module) => SERVED.test(module));
}

/** Returns the modules in a file of the built pages. Files with only a few lines of the bundler have no source map. */
function modulesIn(path: string): string[] {
  const map = resolve(`dist/renderer${path}.map`);
  return existsSync(map) ? JSON.parse(readFileSync(map, "utf8")).sources : [];
}
