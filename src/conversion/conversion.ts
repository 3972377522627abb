/** The entry of a conversion worker. The main process starts one for every editor window. */

import { toLogJson, toLogLine, type WorkerReport } from "@zorvy/desktop-ipc";
import { outliveTerminal, parent, releaseMemory } from "@zorvy/desktop-shell";
import { Logger, type LogRecord, logger, service } from "@zorvy/signals";
import { serveConversion } from "./serveConversion.ts";

/** The log of a conversion worker: its lines go into the application's log file, by way of the main process. */
class WorkerLogger extends Logger {
  protected override transport(record: LogRecord): void {
    const line = toLogLine(record, { process: "utility", ...this.getLoggerMandatoryFields() });
    parent.postMessage({ log: toLogJson(line) } satisfies WorkerReport);
  }
}

/** The page usually has its document by then, and the machine has time again. */
const REST_MS = 2000;

// The end of a session is told to all processes, and the main process still has documents to save.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => {});

let resting: NodeJS.Timeout | undefined;

outliveTerminal();
service.override(logger, WorkerLogger);
serveConversion(parent, () => {
  clearTimeout(resting);
  resting = setTimeout(releaseMemory, REST_MS).unref();
});
