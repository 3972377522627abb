/** The entry of a conversion worker. The main process starts one for every editor window. */
import { outliveTerminal, parent, releaseMemory } from "@zorvy/desktop-shell";
import { serveConversion } from "./serveConversion.ts";

/** The page usually has its document by then, and the machine has time again. */
const REST_MS = 2000;

let resting: NodeJS.Timeout | undefined;

outliveTerminal();
serveConversion(parent, () => {
  clearTimeout(resting);
  resting = setTimeout(releaseMemory, REST_MS).unref();
});
