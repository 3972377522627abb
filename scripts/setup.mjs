// Prepares a new clone: installs the packages of the lock file, unless they are up to date. Plain JavaScript, because
// it runs before anything is installed.
import "./checkNode.mjs";
import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { withBuildLock } from "./build/withBuildLock.mjs";

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const stamp = join(root, "node_modules", ".installed");

const wanted = createHash("sha256")
  .update(readFileSync(join(root, "package-lock.json")))
  .digest("hex");
const signals = ["SIGINT", "SIGTERM", "SIGHUP"];

const isInstalled = () => existsSync(stamp) && readFileSync(stamp, "utf8") === wanted;

async function installPackages() {
  const isFirst = !existsSync(stamp);
  console.log(
    `Installing packages …${isFirst ? " The first time, this and the build take some minutes and 800 MB." : ""}`,
  );
  // If npm is interrupted, it removes the unpacked files before it ends. This process waits for that, because another
  // start at the same time would fail.
  let isInterrupted = false;
  const interrupt = () => (isInterrupted = true);
  for (const signal of signals) process.once(signal, interrupt);
  // With NODE_ENV=production, npm would otherwise remove the development tools.
  const options = ["--include=dev", "--no-fund", "--no-audit", "--loglevel=error"];
  const npm = spawn("npm", [isFirst ? "ci" : "install", ...options], {
    cwd: root,
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  const [status] = await once(npm, "close");
  for (const signal of signals) process.off(signal, interrupt);
  if (isInterrupted) process.exit(1);
  if (status !== 0) {
    console.error("The packages could not be installed; npm's message above says why.");
    process.exit(status ?? 1);
  }
  writeFileSync(stamp, wanted);
}

if (!isInstalled()) await withBuildLock(() => isInstalled() || installPackages());
