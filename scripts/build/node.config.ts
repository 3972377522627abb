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
    rolldownOptions: { checks: { bundlerTimings: false }, output: { format: "es" } },
  },
});
