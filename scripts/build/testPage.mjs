// Bundles a test page like the pages of the application, unless it is up to date, and prints its folder: node
// scripts/build/testPage.mjs FOLDER
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { currentState, root } from "./buildState.mjs";
import { withBuildLock } from "./withBuildLock.mjs";

const page = process.argv[2];
const folder = join(root, "node_modules", ".cache", "testPages", page.replaceAll("/", "-"));
const stamp = `${folder}.built`;
const state = currentState();

// Several test processes may request the same page at the same time.
await withBuildLock(async () => {
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === state) return;
  const { build, loadConfigFromFile } = await import("vite");
  const { config } = await loadConfigFromFile({ command: "build" }, "scripts/build/pages.config.ts");
  config.build.outDir = folder;
  config.logLevel = "warn";
  delete config.build.rolldownOptions.input;
  await build({ ...config, configFile: false, root: page });
  writeFileSync(stamp, state);
});
console.log(folder);
