import { execFile } from "node:child_process";
import { mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import type { BuildValues } from "../buildValues.ts";
import { buildApplication } from "./buildApplication.ts";

const run = promisify(execFile);

/** Makes a package of the application with these values, and returns its path. The pages are those of the usual build. */
export async function packApplication(values: BuildValues): Promise<string> {
  const dist = await buildApplication();
  const folder = temporaryFolder();
  const built = join(folder, "dist");
  mkdirSync(built);
  for (const name of ["renderer", "LICENCES.txt"]) symlinkSync(join(dist, name), join(built, name));
  const runScript = scriptRunner(values);
  await Promise.all([
    buildMainProcess(join(built, "main"), values),
    runScript("scripts/build/updaterPrograms.mjs", join(built, "resources/updater")),
  ]);
  const { stdout } = await runScript("scripts/run.mjs", "scripts/package.ts", folder, built);
  return stdout.trim();
}

/** Builds the main process alone into a folder. */
export async function buildMainProcess(folder: string, values: BuildValues): Promise<void> {
  await scriptRunner(values)("scripts/build/mainProcess.mjs", folder);
}

function scriptRunner(values: BuildValues) {
  const valuesFile = join(temporaryFolder(), "values.json");
  writeFileSync(valuesFile, JSON.stringify(values));
  // Nobody downloads this package from far away, and making it small would take minutes.
  const env = { ...process.env, ZORVY_BUILD_VALUES: valuesFile, DPKG_DEB_COMPRESSOR_TYPE: "none" };
  return (...words: string[]) => run(process.execPath, words, { env });
}
