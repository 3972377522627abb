import { execFile } from "node:child_process";
import { readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { promisify } from "node:util";
import type { Plugin } from "vite";

/**
 * Contains the folder of the compiled modules, if there is one. An environment variable, because each project has a
 * separate instance of the plugin.
 */
const VARIABLE = "ZORVY_TESTED_MODULES";
const IMPORTERS = /(\.test\.tsx?|\/scripts\/build\/(closeWindows|keepPagesTogether|cleanProcess)\.ts)$/;
const COMPILED = /^(packages|src|ui|editor|served|devtools)\/.*\.tsx?$/;

/**
 * Compiles the modules that tests import, before a run with many test files. The test runner would compile each module
 * again for each project, and send it to each process separately, which would leave most processors idle.
 */
export async function compileTestedModules(): Promise<void> {
  const { stdout } = await promisify(execFile)(process.execPath, ["scripts/build/testedModules.mjs"]);
  process.env[VARIABLE] = stdout.trim();
}

/** Makes tests load the compiled modules, if there are any. Test files that mock modules need the normal imports. */
export function testedModules(): Plugin {
  return {
    name: "zorvy:tested-modules",
    enforce: "pre",
    async resolveId(source, importer, options) {
      const folder = process.env[VARIABLE];
      if (!folder || !importer || !IMPORTERS.test(importer)) return null;
      // Pages aren't compiled, and their tests must share the state of their modules.
      if (relative(process.cwd(), importer).startsWith("renderer")) return null;
      if (readFileSync(importer, "utf8").includes("vi.mock(")) return null;
      const resolved = await this.resolve(source, importer, { ...options, skipSelf: true });
      const path = resolved && relative(process.cwd(), resolved.id);
      return path && COMPILED.test(path) ? join(folder, path.replace(/\.tsx?$/, ".mjs")) : resolved;
    },
  };
}
