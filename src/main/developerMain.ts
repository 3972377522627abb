/**
 * The entry point of the main process with the developer tools: npm run dev. The released application doesn't contain
 * them.
 */
import { join } from "node:path";
import { DeveloperTools, startApplication } from "@zorvy/desktop";
import { type BuildValues, deploymentOf, withBuildValues } from "./buildValues.ts";
import { config } from "./config.ts";

/** Defined by the build. */
declare const BUILD_VALUES: BuildValues;

const editions = { production: "public", testing: "testing" } as const;

/** The helper processes are the same as in the released application. */
const helpers = join(import.meta.dirname, "../main");

void startApplication({
  ...withBuildValues(config, BUILD_VALUES),
  fileConversionEntry: join(helpers, "conversion.js"),
  userFilesEntry: join(helpers, "userFiles.js"),
  printHelperEntry: join(helpers, "printHelper.js"),
  devtools: new DeveloperTools((environment) =>
    deploymentOf({ ...BUILD_VALUES, edition: editions[environment] }, config.authProtocol),
  ),
});
