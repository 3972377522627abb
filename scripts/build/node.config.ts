import { defineConfig } from "vite";
import { decorators } from "./decorators.ts";
import { scriptText } from "./scriptText.ts";

/** How code for Node.js is bundled: the workspace's packages inside, installed ones outside. */
export default defineConfig({
  plugins: [decorators(), scriptText()],
  ssr: { noExternal: [/^@zorvy\//, "@babel/runtime"], target: "node" },
  build: {
    target: "node20",
    sourcemap: true,
    minify: false,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      output: {
        format: "es",
        // Each process keeps the text of its scripts in memory, and twice as much of it for a single letter beyond
        // Latin-1.
        charset: "ascii",
        comments: { annotation: false, jsdoc: false },
      },
    },
  },
});
