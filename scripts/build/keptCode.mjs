import { readFileSync } from "node:fs";

const RUNNER = "runScript.mjs";
/** The hash ensures that compiled code is never used for another build. */
const SCRIPT_NAME = "[name]-[hash].cjs";

/**
 * Builds programs for Node.js that cache their compiled code between starts. Node.js 20 only supports that for scripts,
 * not for modules, so each entry is a module of two lines that runs a script. Top-level `await` isn't possible.
 */
export function keptCode() {
  return {
    name: "zorvy:kept-code",
    outputOptions: (options) => ({
      ...options,
      format: "cjs",
      strict: true,
      dynamicImportInCjs: false,
      entryFileNames: SCRIPT_NAME,
      chunkFileNames: SCRIPT_NAME,
    }),
    generateBundle(_, bundle) {
      const emit = (fileName, source) => this.emitFile({ type: "asset", fileName, source });
      for (const { isEntry, name, fileName } of Object.values(bundle)) {
        if (isEntry) emit(`${name}.js`, `import { runScript } from "./${RUNNER}";\nrunScript("./${fileName}");\n`);
      }
      emit(RUNNER, readFileSync(new URL(RUNNER, import.meta.url)));
    },
  };
}
