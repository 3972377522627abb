import { defineConfig } from "vite";
import { decorators } from "./decorators.ts";
import { scriptText } from "./scriptText.ts";

/** The configuration for bundling Node.js code: packages of the workspace are included, installed ones aren't. */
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
        // Processes keep the source text of their scripts in memory. A single character outside Latin-1 would double
        // its size.
        charset: "ascii",
        comments: { annotation: false, jsdoc: false },
      },
    },
  },
});
