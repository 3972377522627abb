// Makes a fresh clone ready: installs the packages that the lock file names, and nothing when they are there already.
// Plain JavaScript, since it runs before anything is installed.
import "./checkNode.mjs";
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const stamp = join(root, "node_modules", ".installed");

function installPackages() {
  const wanted = createHash("sha256")
    .update(readFileSync(join(root, "package-lock.json")))
    .digest("hex");
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === wanted) return;
  console.log("Installing packages …");
  const { status } = spawnSync("npm", [existsSync(stamp) ? "install" : "ci", "--no-fund", "--no-audit"], {
    cwd: root,
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  if (status !== 0) {
    console.error("The packages could not be installed; npm's message above says why.");
    process.exit(status ?? 1);
  }
  writeFileSync(stamp, wanted);
}

installPackages();
