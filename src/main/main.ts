/** The entry point of the main process. */
import { join } from "node:path";
import { startApplication } from "@zorvy/desktop";
import { releaseMemory } from "@zorvy/desktop-shell";
import { type BuildValues, withBuildValues } from "./buildValues.ts";
import { config } from "./config.ts";

/** Defined by the build. */
declare const BUILD_VALUES: BuildValues;

/** Time after the start before memory is released. By then, the first window has its content. */
const RELEASE_DELAY_MS = 5000;

setTimeout(releaseMemory, RELEASE_DELAY_MS).unref();

void startApplication({
  ...withBuildValues(config, BUILD_VALUES),
  fileConversionEntry: join(import.meta.dirname, "conversion.js"),
  userFilesEntry: join(import.meta.dirname, "userFiles.js"),
  printHelperEntry: join(import.meta.dirname, "printHelper.js"),
});
