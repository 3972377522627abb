import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";

/** Returns the paths of the complete recovery copies of the driven application. */
export function findRecoveryCopies(format: "docx" | "xlsx" = "docx"): string[] {
  const store = join(app.path("userData"), "AutoRecover");
  const keys = existsSync(store) ? readdirSync(store) : [];
  return keys
    .filter((key) => existsSync(join(store, key, "metadata.json")))
    .map((key) => join(store, key, `document.${format}`))
    .filter((path) => existsSync(path));
}
