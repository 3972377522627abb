import { defineConfig } from "vitest/config";
import { decorators } from "./scripts/build/decorators.ts";
import { scriptText } from "./scripts/build/scriptText.ts";

export default defineConfig({
  plugins: [decorators(), scriptText()],
  test: {
    include: ["{packages,src,ui,editor,renderer,scripts}/**/*.test.{ts,tsx}"],
    reporters: ["default"],
    silent: "passed-only",
    testTimeout: 10_000,
  },
});
