/**
 * Builds the main process and its helpers.
 *
 *     node scripts/build/mainProcess.mjs FOLDER    builds only these, with other values for tests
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
/** Built separately, so that the other files are the same without it. */
export const developerEntry = "src/main/developerMain.ts";

export function buildMainProcess(outDir, plugins = [], entries = shipped) {
  return build({
    configFile: `${import.meta.dirname}/node.config.ts`,
    logLevel: "warn",
    plugins: [keptCode(), ...plugins],
    // Bundles all packages and removes their development checks, so that processes start faster.
    ssr: { noExternal: true },
    define: {
      "process.env.NODE_ENV": JSON.stringify(mode),
      BUILD_VALUES: JSON.stringify({ commit: currentCommit(), ...JSON.parse(values) }),
    },
    build: {
      ssr: true,
      outDir,
      emptyOutDir: true,
      // The developer tools import modules statically that the application loads on demand, which causes warnings.
      rolldownOptions: { input: entries, checks: { ineffectiveDynamicImport: !entries.includes(developerEntry) } },
    },
  });
}

/** Returns `undefined` outside a Git checkout. */
function currentCommit() {
  return spawnSync("git", ["rev-parse", "HEAD"], { cwd: root, encoding: "utf8" }).stdout?.trim() || undefined;
}

if (process.argv[1] === import.meta.filename) {
  process.env.NODE_ENV = mode;
  await buildMainProcess(resolve(process.argv[2]));
}
