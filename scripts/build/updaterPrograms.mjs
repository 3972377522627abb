/**
 * Builds the programs that install updates. Each is a single script that needs no other files after its start, because
 * the application's files are being replaced.
 *
 *     node scripts/build/updaterPrograms.mjs FOLDER [NAME=ENTRY ...]    builds only these, and additional ones for tests
 */
import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { build } from "vite";

const root = resolve(import.meta.dirname, "../..");
const PROGRAMS = {
  "update-coordinator": `${root}/src/updater/updateCoordinator.ts`,
  "install-helper": `${root}/src/updater/installHelper.ts`,
};

/** `values` are those of the build. */
export function buildUpdaterPrograms(outDir, { edition, updater }, plugins = () => [], programs = PROGRAMS) {
  const builds = Object.entries(programs).map(([program, input]) =>
    build({
      configFile: `${import.meta.dirname}/node.config.ts`,
      logLevel: "warn",
      plugins: plugins(),
      ssr: { noExternal: true },
      define: { "process.env.NODE_ENV": '"production"', BUILD_VALUES: JSON.stringify({ edition, updater }) },
      build: {
        ssr: true,
        outDir,
        emptyOutDir: false,
        sourcemap: false,
        rolldownOptions: {
          input,
          output: {
            entryFileNames: program,
            // A script, because for a file without an extension it depends on the surrounding folders whether Node.js
            // treats it as a module.
            format: "iife",
            globals: (name) => `process.getBuiltinModule(${JSON.stringify(name)})`,
          },
        },
      },
    }),
  );
  return Promise.all(builds);
}

if (process.argv[1] === import.meta.filename) {
  const [folder, ...others] = process.argv.slice(2);
  const values = JSON.parse(readFileSync(process.env.ZORVY_BUILD_VALUES, "utf8"));
  const programs = { ...PROGRAMS, ...Object.fromEntries(others.map((word) => word.split("="))) };
  await buildUpdaterPrograms(resolve(folder), values, undefined, programs);
}
