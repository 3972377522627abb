import { spawnSync } from "node:child_process";
import { join } from "node:path";
import script from "./runInOffice.py?raw";

export interface OfficeJob {
  /** The whole paths of the workbook that is read, and of the one that is written. */
  readonly source: string;
  readonly target: string;
  /** What is done to the workbook before it is calculated. */
  readonly steps: readonly object[];
}

/** Lets LibreOffice change workbooks, calculate them and write them out. Needs soffice and python3-uno. */
export function runInOffice(jobs: readonly OfficeJob[], folder: string): void {
  // The bindings come with the system's Python, which needn't be the first on the path.
  const python = ["python3", "/usr/bin/python3"].find((name) => spawnSync(name, ["-c", "import uno"]).status === 0);
  if (!python) throw new Error("No Python here has LibreOffice's bindings: install python3-uno");
  spawnSync(python, ["-c", script, join(folder, "profile")], {
    input: JSON.stringify(jobs),
    stdio: ["pipe", "inherit", "inherit"],
  });
}
