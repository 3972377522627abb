import { readFileSync } from "node:fs";
import { availableParallelism, totalmem } from "node:os";
import { configDefaults, defineConfig, type Plugin } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { decorators } from "./scripts/build/decorators.ts";
import { scriptText } from "./scripts/build/scriptText.ts";

/**
 * Loading the models takes longer than most of their tests, so the files of tests share processes. A file isn't among them
 * if it declares what a process has only one of, as a kind of node.
 */
const SHARING = [
  "packages/{calculation,core,egwalker,formulas,graphics,grid,instructions,mapper,ranges,sheet-operations}/**",
  "packages/{signals,utils,workbook}/**",
  "packages/zizove/src/{common,model,ranges,transforms}/**",
].map((folder) => `${folder}/!(*.e2e).test.ts`);

/**
 * These share processes too, but not with those above: both set up the fonts and services that they need as they load. A file
 * isn't among them if it replaces modules, since others may have loaded the real ones.
 */
const SHARING_PAGES = ["{devtools,editor/*,promotions,services-menu,ui/*}/src/**/!(*.e2e|spelling).test.ts"];

/** Of these, each file chooses how its process keeps the edits of a text, and that outlasts the file. */
const SHARING_HISTORIES = [
  "editor/document-crdt/src/**/*.test.ts",
  "editor/session/src/{desktop/SyncedLocalSession,document/CommandExchange,document/sharedEvents}.test.ts",
];

/** A test with windows waits for these as often as it works, so there are more processes than processors. */
const PROCESSES = Math.floor(Math.min(1.5 * availableParallelism(), totalmem() / 1.5e9));

/**
 * The long tests, which run whole programs, come first. And no process has to go because the next file wants to stand in for a
 * page or doesn't.
 */
class InGroups extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const groupOf = ({ project, moduleId }: TestSpecification) => {
      if (moduleId.includes(".e2e.")) return 0;
      if (project.config.isolate) return 1;
      return readFileSync(moduleId, "utf8").startsWith("// @vitest-environment") ? 2 : 3;
    };
    const sorted = await super.sort(files);
    return [0, 1, 2, 3].flatMap((group) => sorted.filter((file) => groupOf(file) === group));
  }
}

/** As an option of the projects, it would win over the number that a command names. */
const processes: Plugin = {
  name: "zorvy:processes",
  configureVitest({ vitest }) {
    vitest.config.maxWorkers ??= PROCESSES;
  },
};

export default defineConfig({
  plugins: [decorators(), scriptText(), processes],
  test: {
    globalSetup: "scripts/build/testCertificate.ts",
    reporters: ["default"],
    silent: "passed-only",
    // These limits end tests that hang. No test is about speed, and all must hold on a busy machine.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    sequence: { sequencer: InGroups },
    projects: [
      {
        extends: true,
        test: {
          name: "alone",
          include: ["{packages,src,ui,editor,renderer,services-menu,promotions,devtools,scripts}/**/*.test.{ts,tsx}"],
          exclude: [...configDefaults.exclude, ...SHARING, ...SHARING_PAGES],
          setupFiles: "scripts/build/patientTests.ts",
        },
      },
      ...Object.entries({
        sharing: { include: SHARING },
        "sharing pages": { include: SHARING_PAGES, exclude: [...configDefaults.exclude, ...SHARING_HISTORIES] },
        "sharing histories": { include: SHARING_HISTORIES },
      }).map(([name, files]) => ({
        extends: true as const,
        test: { name, ...files, isolate: false, setupFiles: "scripts/build/cleanProcess.ts" },
      })),
    ],
  },
});
