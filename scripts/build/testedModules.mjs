// Compiles each module to a separate file, unless they are up to date, and prints their folder: node
// scripts/build/testedModules.mjs
import { existsSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { currentState, root } from "./buildState.mjs";
import { withBuildLock } from "./withBuildLock.mjs";

const folder = join(root, "node_modules", ".cache", "testedModules");
const stamp = `${folder}.built`;
const state = currentState();

await withBuildLock(async () => {
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === state) return;
  const { build } = await import("vite");
  const modules = ["packages", "src", "ui", "editor", "served", "devtools"].flatMap((name) =>
    readdirSync(join(root, name), { recursive: true })
      .filter((file) => /(?<!\.(d|test|bench))\.tsx?$/.test(file))
      .map((file) => join(root, name, file)),
  );
  await build({
    root,
    configFile: join(import.meta.dirname, "node.config.ts"),
    logLevel: "warn",
    build: {
      ssr: true,
      outDir: folder,
      // Another test run may still be loading files from here.
      emptyOutDir: false,
      sourcemap: false,
      rolldownOptions: {
        input: modules,
        treeshake: false,
        output: { preserveModules: true, preserveModulesRoot: root, entryFileNames: "[name].mjs" },
      },
    },
  });
  writeFileSync(stamp, state);
});
console.log(folder);
