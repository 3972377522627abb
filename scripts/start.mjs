// Starts the application from its source, and does first whatever is still missing: npm start [file]
import { spawn } from "node:child_process";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import "./build.mjs";
import "./installDesktop.mjs";

const main = join(dirname(dirname(fileURLToPath(import.meta.url))), "dist/main/main.js");
const application = spawn(process.execPath, [main, ...process.argv.slice(2)], {
  // npm runs its scripts in the project's folder, but the user names a file from their own.
  cwd: process.env.INIT_CWD,
  stdio: "inherit",
  env: { ...process.env, ZORVY_UNPACKAGED: "1" },
});
// The application ends in its own order; this script only waits for it.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => application.kill(signal));
application.on("exit", (status) => process.exit(status ?? 1));
