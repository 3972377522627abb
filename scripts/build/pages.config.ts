import { existsSync, readdirSync } from "node:fs";
import { defineConfig } from "vite";
import { decorators } from "./decorators.ts";
import { devtoolsFolder } from "./devtoolsFolder.ts";
import { earlyScript } from "./earlyScript.ts";
import { includeHtml } from "./includeHtml.ts";
import { preloadEditor } from "./preloadEditor.ts";
import { scriptText } from "./scriptText.ts";
import { serviceNames } from "./serviceNames.ts";
import { startupChunks } from "./startupChunks.ts";

/** Every folder of `renderer` with an index.html is a page. */
const pages = readdirSync("renderer")
  .map((name) => `renderer/${name}/index.html`)
  .filter((page) => existsSync(page));

/** A single character outside Latin-1 would double the memory for the source text of a script. */
const charset = "ascii";

/** The configuration for bundling the pages. Shared code is loaded and compiled only once. */
export default defineConfig({
  root: "renderer",
  plugins: [
    decorators(),
    scriptText(),
    includeHtml(),
    earlyScript("editor/shared/src/frame/earlyInput.ts"),
    preloadEditor(),
    devtoolsFolder(),
    serviceNames(),
  ],
  // The ES modules of the spelling engine call a namespace like a function, which fails. Its CommonJS files work.
  resolve: { alias: [{ find: /^(hunspell-asm|emscripten-wasm-loader)$/, replacement: "$1/dist/cjs/index.js" }] },
  worker: { rolldownOptions: { output: { charset } } },
  build: {
    outDir: "../dist/renderer",
    emptyOutDir: true,
    target: "chrome120",
    sourcemap: true,
    // Needed by the service worker of pages on a server.
    manifest: "assets/files.json",
    modulePreload: { polyfill: false },
    // The files are loaded from the local disk, so their size doesn't matter.
    chunkSizeWarningLimit: 100_000,
    // Ignores the directive "use client" of component libraries, which is only for server-side rendering.
    rolldownOptions: {
      checks: { bundlerTimings: false, moduleLevelDirective: false },
      input: pages,
      preserveEntrySignatures: false,
      output: {
        charset,
        codeSplitting: { groups: [startupChunks(pages)] },
      },
    },
  },
});
