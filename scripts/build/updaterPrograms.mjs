/**
 * Builds the programs that install updates, each as a single script that needs nothing else once it was started: the
 * application's own files are being replaced meanwhile.
 *
 *     node scripts/build/updaterPrograms.mjs FOLDER [NAME=ENTRY ...]    builds them alone, and more for tests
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
            // Whether Node.js takes a file without an extension for a module depends on the folders around it.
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
