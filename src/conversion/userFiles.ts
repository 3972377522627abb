/** The entry of the process that touches users' files for the main process, which never waits for a drive. */
import { outliveTerminal, parent, serveFiles } from "@zorvy/desktop-shell";

// The end of a session is told to all processes, and the main process still has documents to save.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => {});

outliveTerminal();
serveFiles(parent);
// An ordinary end would wait for the calls to a drive that doesn't respond.
parent.on("disconnect", () => process.kill(process.pid, "SIGKILL"));
