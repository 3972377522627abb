// Checks whether `dist` is up to date. Every start waits for this, so it loads few modules and doesn't read source
// files.
import { createRequire } from "node:module";

// `require` is faster than importing these modules, which would run the getters of all their exports and so load more
// modules.
const require = createRequire(import.meta.url);
const { existsSync, readdirSync, readFileSync, statSync } = require("node:fs");
const { join } = require("node:path");

export const root = join(import.meta.dirname, "../..");
/** Contains the state from which `dist` was built. */
export const stamp = join(root, "dist", ".built");

const valuesFile = process.env.ZORVY_BUILD_VALUES;
export const values = valuesFile ? readFileSync(valuesFile, "utf8") : "{}";
// Tests use the production build by default, like users.
export const mode = process.env.ZORVY_BUILD === "development" ? "development" : "production";

/** Returns a string that changes with every source file and installed package. Compares only names, sizes and times. */
export function currentState() {
  const lines = [root, mode, values];
  for (const file of ["package-lock.json", "node_modules/.installed"]) addFile(join(root, file), file);
  for (const folder of ["packages", "src", "ui", "editor", "renderer", "served", "devtools", "scripts"])
    addFolder(join(root, folder));
  return lines.join("\n");

  function addFolder(folder) {
    lines.push(folder);
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      const { name } = entry;
      if (entry.isDirectory()) {
        if (name !== "node_modules") addFolder(`${folder}/${name}`);
      } else if (!/\.(test|bench)\.tsx?$/.test(name)) addFile(`${folder}/${name}`, name);
    }
  }

  function addFile(path, name) {
    const status = statSync(path, { throwIfNoEntry: false });
    lines.push(`${name} ${status?.size} ${status?.mtimeMs}`);
  }
}

export function isBuilt(state = currentState()) {
  return existsSync(stamp) && readFileSync(stamp, "utf8") === state;
}
