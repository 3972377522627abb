/** The entry of a conversion worker. The main process starts one for every editor window. */
import { parent } from "@zorvy/desktop-shell";
import { serveConversion } from "./serveConversion.ts";

serveConversion(parent);
