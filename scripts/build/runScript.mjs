// Lies beside the built scripts, and runs them with the code that an earlier start has compiled.
import { createRequire } from "node:module";

// Importing these would first run the getters of all their exports, which load much that nobody needs.
const requireInstalled = createRequire(import.meta.url);
const { readFileSync, promises: files } = requireInstalled("node:fs");
const { join } = requireInstalled("node:path");
const { Script } = requireInstalled("node:vm");

/** Functions are compiled when they are first called. By this time those of a start have been. */
const KEEP_AFTER_MS = 3000;

const modules = new Map();

/** Runs a script of this folder, once, and returns its exports. */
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
  // Code is rejected that was compiled with other settings.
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

/** Half a file would crash whoever runs it, so it gets its name when it is whole. */
async function keep(script, path) {
  const draft = `${path}.${process.pid}`;
  try {
    await files.writeFile(draft, script.createCachedData(), { flush: true });
    await files.rename(draft, path);
  } catch {
    // In a folder that the user can't write, every start compiles.
    await files.rm(draft, { force: true }).catch(() => {});
  }
}
