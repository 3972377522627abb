/** The entry of the main process. */
import { join } from "node:path";
import { startApplication } from "@zorvy/desktop";
import { type BuildValues, withBuildValues } from "./buildValues.ts";
import { config } from "./config.ts";

/** The build puts them here. */
declare const BUILD_VALUES: BuildValues;

void startApplication({
  ...withBuildValues(config, BUILD_VALUES),
  fileConversionEntry: join(import.meta.dirname, "conversion.js"),
  printHelperEntry: join(import.meta.dirname, "printHelper.js"),
});
