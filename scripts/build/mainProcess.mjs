/**
 * Builds the main process and its helpers.
 *
 *     node scripts/build/mainProcess.mjs FOLDER    builds them alone, with other values for tests
 */
import { spawnSync } from "node:child_process";
import { resolve } from "node:path";
import { build } from "vite";
import { mode, root, values } from "./buildState.mjs";
import { keptCode } from "./keptCode.mjs";

const shipped = [
  "src/main/main.ts",
  "src/conversion/conversion.ts",
  "src/conversion/userFiles.ts",
  "src/printing/printHelper.ts",
];
/** It shares nothing with the others, so that those are the same without it. */
export const developerEntry = "src/main/developerMain.ts";

export function buildMainProcess(outDir, plugins = [], entries = shipped) {
  return build({
    configFile: `${import.meta.dirname}/node.config.ts`,
    logLevel: "warn",
    plugins: [keptCode(), ...plugins],
    // Processes start sooner when they needn't look for packages, nor run their checks for developers.
    ssr: { noExternal: true },
    define: {
      "process.env.NODE_ENV": JSON.stringify(mode),
      BUILD_VALUES: JSON.stringify({ commit: currentCommit(), ...JSON.parse(values) }),
    },
    build: {
      ssr: true,
      outDir,
      emptyOutDir: true,
      // The developers' tools need at once what the application itself loads later.
      rolldownOptions: { input: entries, checks: { ineffectiveDynamicImport: !entries.includes(developerEntry) } },
    },
  });
}

/** Nothing outside a checkout. */
function currentCommit() {
  return spawnSync("git", ["rev-parse", "HEAD"], { cwd: root, encoding: "utf8" }).stdout?.trim() || undefined;
}

if (process.argv[1] === import.meta.filename) {
  process.env.NODE_ENV = mode;
  await buildMainProcess(resolve(process.argv[2]));
}
