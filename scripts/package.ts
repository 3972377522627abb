/**
 * Creates a Debian package of the built application: npm run package [-- FOLDER [DIST]]
 *
 * DIST is another folder with a build.
 */
import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { normalizeVersion } from "@zorvy/utils";
import type { BuildValues } from "../src/main/buildValues.ts";
import { config } from "../src/main/config.ts";
import { buildPackage } from "./packaging/buildPackage.ts";

const valuesFile = process.env.ZORVY_BUILD_VALUES;
const values: BuildValues = valuesFile ? JSON.parse(readFileSync(valuesFile, "utf8")) : {};
const [folder = "dist/packages", built = "dist"] = process.argv.slice(2);
// Written to standard error, so that the standard output only contains the path.
console.error("Packing …");
const path = await buildPackage({
  name: config.identity.installerName,
  title: config.identity.productName,
  version: normalizeVersion(values.version ?? config.version),
  built,
  hasUpdater: !!values.updater,
  folder: resolve(folder),
});
console.log(path);
