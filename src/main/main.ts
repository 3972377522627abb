/** The entry of the main process. */
import { join } from "node:path";
import { startApplication } from "@zorvy/desktop";
import { config } from "./config.ts";

await startApplication({ ...config, fileConversionEntry: join(import.meta.dirname, "conversion.js") });
