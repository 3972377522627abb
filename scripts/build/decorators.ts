import { createHash } from "node:crypto";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Plugin } from "vite";

interface Compiled {
  source: string;
  code: string;
  map: any;
}

/** The cache of compiled files for the next build or test run, with one entry for each file. */
const KEPT = join("node_modules", ".cache", "decorators");

/**
 * Compiles the classes with decorators, for pages, workers, the main process and tests.
 *
 * Vite's own transform stores `accessor` fields in WeakMaps: creating 200,000 nodes with five fields takes 1.6 s. Here
 * the fields stay native private fields, and the same nodes take 0.05 s.
 */
export function decorators(): Plugin {
  return {
    name: "zorvy:decorators",
    enforce: "pre",
    async transform(code, id) {
      const file = id.replace(/\?.*$/, "");
      if (!/\.tsx?$/.test(file) || !/^\s*(@\w|accessor\s)/m.test(code)) return null;
      const entry = join(KEPT, `${digest(file)}.json`);
      const source = digest(code);
      const kept = await readKept(entry);
      if (kept?.source === source) return kept;
      const compiled = { source, ...(await compile(code, file)) };
      await mkdir(KEPT, { recursive: true });
      await writeFile(entry, JSON.stringify(compiled));
      return compiled;
    },
  };
}

async function compile(code: string, file: string): Promise<{ code: string; map: any }> {
  const { transformAsync } = await import("@babel/core");
  const result = await transformAsync(code, {
    filename: file,
    babelrc: false,
    configFile: false,
    sourceMaps: true,
    assumptions: { setPublicClassFields: false },
    parserOpts: { plugins: file.endsWith("x") ? ["jsx"] : [] },
    presets: [["@babel/preset-typescript", { onlyRemoveTypeImports: true, allowDeclareFields: true }]],
    plugins: [
      ["@babel/plugin-proposal-decorators", { version: "2023-11" }],
      // Otherwise, each module would contain a copy of the decorator helpers: a third of the code that a renderer
      // loads.
      ["@babel/plugin-transform-runtime", { version: "7.29.0" }],
    ],
  });
  return { code: result!.code!, map: result!.map };
}

/** Returns `undefined` if there is no entry, or if another process is writing it. */
async function readKept(entry: string): Promise<Compiled | undefined> {
  try {
    return JSON.parse(await readFile(entry, "utf8"));
  } catch {
    return undefined;
  }
}

function digest(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}
