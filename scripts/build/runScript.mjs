// Copied next to the built scripts. Runs them with the compiled code that an earlier start has cached.
import { createRequire } from "node:module";

// `require` is faster than importing these modules, which would run the getters of all their exports and so load more
// modules.
const requireInstalled = createRequire(import.meta.url);
const { readFileSync, promises: files } = requireInstalled("node:fs");
const { join } = requireInstalled("node:path");
const { Script } = requireInstalled("node:vm");

/** Functions are compiled when they are first called. After this time, those that a start needs were called. */
const KEEP_AFTER_MS = 3000;

const modules = new Map();

/** Runs a script of this folder once, and returns its exports. */
export function runScript(name) {
  if (!modules.has(name)) {
    const module = { exports: {} };
    modules.set(name, module);
    const path = join(import.meta.dirname, name);
    const require = (wanted) => (wanted.startsWith("./") ? runScript(wanted) : requireInstalled(wanted));
    compile(path).runInThisContext()(module.exports, require, module, path, import.meta.dirname);
  }
  return modules.get(name).exports;
}

function compile(path) {
  const source = `(function (exports, require, module, __filename, __dirname) {${readFileSync(path, "utf8")}\n})`;
  const codePath = `${path}.${process.version}.${process.arch}.code`;
  const cachedData = readKept(codePath);
  const script = new Script(source, { filename: path, cachedData });
  // Node.js rejects code that was compiled with other settings.
  if (!cachedData || script.cachedDataRejected) setTimeout(() => keep(script, codePath), KEEP_AFTER_MS).unref();
  return script;
}

function readKept(path) {
  try {
    return readFileSync(path);
  } catch {
    return undefined;
  }
}

/** Writes the file under a temporary name first, because an incomplete one would crash the process that runs it. */
async function keep(script, path) {
  const draft = `${path}.${process.pid}`;
  try {
    await files.writeFile(draft, script.createCachedData(), { flush: true });
    await files.rename(draft, path);
  } catch {
    // If the user can't write to the folder, every start compiles again.
    await files.rm(draft, { force: true }).catch(() => {});
  }
}
