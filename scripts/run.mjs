// Bundles a TypeScript entry in the same way as the application, and runs it: node scripts/run.mjs scripts/bench.ts
// [words]
import { spawnSync } from "node:child_process";
import { basename, dirname, join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import "./setup.mjs";

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const [entry, ...words] = process.argv.slice(2);
/**
 * Imported only now, because a static import would be resolved before setup.mjs has installed the
 * packages.
 */
const { build } = await import("vite");
const name = basename(entry).replace(/\.ts$/, "");
/**
 * The process ID keeps simultaneous runs of the same entry apart.
 */
const outDir = join(root, "node_modules", ".cache", "run", `${name}-${process.pid}`);
const { rm } = await import("node:fs/promises");

await build({
  root,
  configFile: join(root, "scripts/build/node.config.ts"),
  logLevel: "warn",
  build: { ssr: resolve(entry), outDir, emptyOutDir: true },
});
/**
 * The option --expose-gc provides globalThis.gc, with which measurements can collect garbage
 * between rounds.
 */
const { status, signal } = spawnSync(
  process.execPath,
  ["--enable-source-maps", "--expose-gc", join(outDir, `${name}.js`), ...words],
  { stdio: "inherit" },
);
await rm(outDir, { recursive: true, force: true });
// The status is null if a signal ended the script, which counts as failure 1.
process.exit(status ?? (signal ? 1 : 0));
