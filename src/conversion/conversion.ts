/** The entry point of a conversion worker. The main process starts one for every editor window. */

import { toLogJson, toLogLine, type WorkerReport } from "@zorvy/desktop-ipc";
import { releaseMemory, surviveTerminalClose, workerParent } from "@zorvy/desktop-shell";
import { Logger, type LogRecord, logger, service } from "@zorvy/signals";
import { serveConversion } from "./serveConversion.ts";

/**
 * The log of a conversion worker. It sends its lines to the main process, which writes them to the application's log
 * file.
 */
class WorkerLogger extends Logger {
  protected override transport(record: LogRecord): void {
    const line = toLogLine(record, { process: "utility", ...this.getLoggerMandatoryFields() });
    workerParent.postMessage({ log: toLogJson(line) } satisfies WorkerReport);
  }
}

/**
 * Time after the last conversion before memory is released. By then, the renderer has usually received its document,
 * and the processor is idle again.
 */
const RELEASE_DELAY_MS = 2000;

// When a session ends, all processes receive a signal, but the main process still has to save documents.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => {});

let releaseTimer: NodeJS.Timeout | undefined;

surviveTerminalClose();
service.override(logger, WorkerLogger);
serveConversion(workerParent, () => {
  clearTimeout(releaseTimer);
  releaseTimer = setTimeout(releaseMemory, RELEASE_DELAY_MS).unref();
});
