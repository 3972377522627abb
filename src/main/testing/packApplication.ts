/*
 * Builds installable packages of several versions by running the project's scripts as child
 * processes. What the versions share is built once and linked into a folder per version, and only
 * the main process is built for each. The build values reach the scripts through a JSON file named
 * in an environment variable. Script paths are relative, so the working directory must be the one
 * that contains `scripts`.
 */
import { execFile } from "node:child_process";
import { mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { promisify } from "node:util";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import type { BuildValues } from "../buildValues.ts";
import { buildApplication } from "./buildApplication.ts";

const run = promisify(execFile);

/** Creates a package for each version and returns their paths. They contain the renderers of the normal build. */
export async function packApplication(versions: readonly string[], values: BuildValues): Promise<string[]> {
  const folder = temporaryFolder();
  const resources = join(folder, "resources");
  const [dist] = await Promise.all([
    buildApplication(),
    run(process.execPath, ["scripts/packaging/runtime/install.mjs"]),
    scriptRunner(values)("scripts/build/updaterPrograms.mjs", join(resources, "updater")),
  ]);
  const shared = [join(dist, "renderer"), join(dist, "LICENCES.txt"), resources];
  const pack = async (version: string) => {
    const built = join(folder, version);
    // This throws if the folder exists, so the versions must differ from each other.
    mkdirSync(built);
    for (const path of shared) symlinkSync(path, join(built, basename(path)));
    const ownValues = { ...values, version };
    await buildMainProcess(join(built, "main"), ownValues);
    const { stdout } = await scriptRunner(ownValues)("scripts/run.mjs", "scripts/package.ts", folder, built);
    // The packaging script's whole output is taken as the path, so it must print nothing else
    // there.
    return stdout.trim();
  };
  // The packages are made concurrently, but their paths keep the order of `versions`.
  return Promise.all(versions.map(pack));
}

/** Builds only the main process, into a folder. */
export async function buildMainProcess(folder: string, values: BuildValues): Promise<void> {
  await scriptRunner(values)("scripts/build/mainProcess.mjs", folder);
}

function scriptRunner(values: BuildValues) {
  const valuesFile = join(temporaryFolder(), "values.json");
  writeFileSync(valuesFile, JSON.stringify(values));
  // Compressing these packages would take minutes, and they are never downloaded.
  const env = { ...process.env, ZORVY_BUILD_VALUES: valuesFile, DPKG_DEB_COMPRESSOR_TYPE: "none" };
  return (...words: string[]) => run(process.execPath, words, { env });
}
