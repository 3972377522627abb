import { defineConfig } from "vitest/config";
import { decorators } from "./scripts/build/decorators.ts";
import { scriptText } from "./scripts/build/scriptText.ts";

export default defineConfig({
  plugins: [decorators(), scriptText()],
  test: {
    include: ["{packages,src,ui,editor,renderer,services-menu,promotions,devtools,scripts}/**/*.test.{ts,tsx}"],
    globalSetup: "scripts/build/testCertificate.ts",
    setupFiles: "scripts/build/patientTests.ts",
    reporters: ["default"],
    silent: "passed-only",
    // These limits end tests that hang. No test is about speed, and all must hold on a busy machine.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
  },
});
