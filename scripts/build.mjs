// Builds the application into `dist`, unless it is up to date: the pages, the main process and its helpers.
// ZORVY_BUILD_VALUES can be the path of a JSON file with the values in src/main/buildValues.ts. With
// ZORVY_BUILD=development, it creates a development build, whose pages also log to the console.
import "./checkNode.mjs";
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { currentState, isBuilt, mode, root, stamp, values } from "./build/buildState.mjs";
import { withBuildLock } from "./build/withBuildLock.mjs";
import "./setup.mjs";

const state = currentState();
if (!isBuilt(state)) await withBuildLock(() => isBuilt(state) || buildAll());

async function buildAll() {
  const start = performance.now();
  console.log("Building the application …");
  rmSync(stamp, { force: true });
  const startedIn = process.cwd();
  process.chdir(root);
  process.env.NODE_ENV = mode;
  const { build } = await import("vite");
  const { licences } = await import("./build/licences.mjs");
  const { buildMainProcess, developerEntry } = await import("./build/mainProcess.mjs");
  const { version } = JSON.parse(readFileSync("src/main/package.json", "utf8"));
  const { buildUpdaterPrograms } = await import("./build/updaterPrograms.mjs");
  const bundled = licences();
  await Promise.all([
    build({
      configFile: "scripts/build/pages.config.ts",
      logLevel: "warn",
      plugins: [bundled.plugin()],
      define: {
        BUILD_VERSION: JSON.stringify(JSON.parse(values).version ?? version),
        DEPLOYMENT: JSON.stringify(JSON.parse(values).deployment ?? "off"),
        EDITING_MODE: JSON.stringify(JSON.parse(values).mode ?? "legacy"),
        DESKTOP_SYNC: JSON.stringify(JSON.parse(values).desktopSync ?? false),
        DRAFTS: JSON.stringify(JSON.parse(values).drafts ?? false),
      },
      worker: { plugins: () => [bundled.plugin()] },
    }),
    buildMainProcess("dist/main", [bundled.plugin()]),
    buildMainProcess("dist/developers", [], [developerEntry]),
    buildUpdaterPrograms("dist/resources/updater", JSON.parse(values), () => [bundled.plugin()]),
  ]);
  process.chdir(startedIn);
  mkdirSync(dirname(stamp), { recursive: true });
  writeFileSync(join(root, "dist", "LICENCES.txt"), bundled.text());
  writeFileSync(stamp, state);
  console.log(`Built the application in ${((performance.now() - start) / 1000).toFixed(1)} s`);
}
