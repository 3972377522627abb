import { execFile } from "node:child_process";
import { readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { promisify } from "node:util";
import type { Plugin } from "vite";

/**
 * Names the folder with the compiled modules, once there is one. Each project has a plugin of its own, which finds it
 * here.
 */
const VARIABLE = "ZORVY_TESTED_MODULES";
const IMPORTERS = /(\.test\.tsx?|\/scripts\/build\/(closeWindows|keepPagesTogether|cleanProcess)\.ts)$/;
const COMPILED = /^(packages|src|ui|editor|served|devtools)\/.*\.tsx?$/;

/**
 * Compiles what tests import, before many of them run. The runner would hand each module to each process by itself and
 * compile it anew for each project, and most processors would wait for that.
 */
export async function compileTestedModules(): Promise<void> {
  const { stdout } = await promisify(execFile)(process.execPath, ["scripts/build/testedModules.mjs"]);
  process.env[VARIABLE] = stdout.trim();
}

/**
 * Lets tests load the compiled modules, if there are any. Files that replace modules need the runner's own way, and
 * keep that.
 */
export function testedModules(): Plugin {
  return {
    name: "zorvy:tested-modules",
    enforce: "pre",
    async resolveId(source, importer, options) {
      const folder = process.env[VARIABLE];
      if (!folder || !importer || !IMPORTERS.test(importer)) return null;
      // Pages aren't compiled, and their tests must share the state of modules with them.
      if (relative(process.cwd(), importer).startsWith("renderer")) return null;
      if (readFileSync(importer, "utf8").includes("vi.mock(")) return null;
      const resolved = await this.resolve(source, importer, { ...options, skipSelf: true });
      const path = resolved && relative(process.cwd(), resolved.id);
      return path && COMPILED.test(path) ? join(folder, path.replace(/\.tsx?$/, ".mjs")) : resolved;
    },
  };
}
