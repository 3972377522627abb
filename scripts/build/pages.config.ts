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

/** A single letter that Latin-1 lacks doubles the memory that a script takes for as long as it runs. */
const charset = "ascii";

/** How the pages are bundled. What several of them use is loaded, and compiled by the browser, once. */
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
  // The modules of the spelling engine call a namespace as a function. Its scripts are sound.
  resolve: { alias: [{ find: /^(hunspell-asm|emscripten-wasm-loader)$/, replacement: "$1/dist/cjs/index.js" }] },
  worker: { rolldownOptions: { output: { charset } } },
  build: {
    outDir: "../dist/renderer",
    emptyOutDir: true,
    target: "chrome120",
    sourcemap: true,
    // For the service worker of pages that a server serves.
    manifest: "assets/files.json",
    modulePreload: { polyfill: false },
    // The files come from the same disk.
    chunkSizeWarningLimit: 100_000,
    // Libraries of components say "use client" to servers that render, of which there is none here.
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
