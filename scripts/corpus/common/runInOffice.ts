import { spawnSync } from "node:child_process";
import { join } from "node:path";
import script from "./runInOffice.py?raw";

export interface OfficeJob {
  /** The absolute paths of the source workbook and of the result. */
  readonly source: string;
  readonly target: string;
  /** The changes that are made before the workbook is calculated. */
  readonly steps: readonly object[];
}

/** Changes, recalculates and saves workbooks with LibreOffice. Requires soffice and python3-uno. */
export function runInOffice(jobs: readonly OfficeJob[], folder: string): void {
  // The bindings belong to the system's Python, which isn't necessarily the first in the path.
  const python = ["python3", "/usr/bin/python3"].find((name) => spawnSync(name, ["-c", "import uno"]).status === 0);
  if (!python) throw new Error("No Python here has LibreOffice's bindings: install python3-uno");
  spawnSync(python, ["-c", script, join(folder, "profile")], {
    input: JSON.stringify(jobs),
    stdio: ["pipe", "inherit", "inherit"],
  });
}
