import { transformAsync } from "@babel/core";
import type { Plugin } from "vite";

/**
 * Compiles the classes that carry decorators, for pages, worker, main process and tests alike.
 *
 * Vite's own transform keeps the storage of `accessor` fields in WeakMaps: making 200,000 nodes with five fields takes
 * 1.6 s that way. Here the fields stay native private fields, and the same nodes take 0.05 s.
 */
export function decorators(): Plugin {
  return {
    name: "zorvy:decorators",
    enforce: "pre",
    async transform(code, id) {
      const file = id.replace(/\?.*$/, "");
      if (!/\.tsx?$/.test(file) || !/^\s*(@\w|accessor\s)/m.test(code)) return null;
      const result = await transformAsync(code, {
        filename: file,
        babelrc: false,
        configFile: false,
        sourceMaps: true,
        assumptions: { setPublicClassFields: false },
        parserOpts: { plugins: file.endsWith("x") ? ["jsx"] : [] },
        presets: [["@babel/preset-typescript", { onlyRemoveTypeImports: true, allowDeclareFields: true }]],
        plugins: [["@babel/plugin-proposal-decorators", { version: "2023-11" }]],
      });
      return result?.code ? { code: result.code, map: result.map } : null;
    },
  };
}
