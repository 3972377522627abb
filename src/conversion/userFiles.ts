/** The entry point of the process that accesses users' files, so that the main process never waits for a slow drive. */
import { serveFiles, surviveTerminalClose, workerParent } from "@zorvy/desktop-shell";

// When a session ends, all processes receive a signal, but the main process still has to save documents.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => {});

surviveTerminalClose();
serveFiles(workerParent);
// A normal exit would wait for calls to a drive that doesn't respond.
workerParent.on("disconnect", () => process.kill(process.pid, "SIGKILL"));
