import { readFileSync } from "node:fs";
import { availableParallelism, totalmem } from "node:os";
import { configDefaults, defineConfig, type Plugin } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { decorators } from "./scripts/build/decorators.ts";
import { scriptText } from "./scripts/build/scriptText.ts";

/** These replace modules or choose certificates, and others may have loaded the usual ones. */
const CHOOSING_MODULES = [
  "AutoRecoverManager",
  "DesktopMaintenance",
  "DeveloperTools",
  "PushSocket",
  "WindowManager",
  "collectSystemLogs",
  "dialogPrograms",
  "saveDocument",
  "systemFetch",
].join("|");

/**
 * Loading the models and managers takes longer than most of their tests, so the files of tests share processes. A file isn't among
 * them if it declares what a process has only one of, as a kind of node.
 */
const SHARING = [
  "packages/{calculation,core,egwalker,formulas,graphics,grid,instructions,mapper,ranges,sheet-operations}/**",
  "packages/{core-contracts,desktop,desktop-ipc,desktop-shell,files,sdrf,session-client,signals,updater,utils,workbook}/**",
  "packages/zizove/src/{common,model,ranges,transforms}/**",
  "src/{conversion,printing,updater}/**",
].map((folder) => `${folder}/!(*.e2e|${CHOOSING_MODULES}).test.ts`);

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

/**
 * To start an application with its browser takes longer than many a test in its windows, so one file after another goes on with what a
 * process has started. A file isn't among them if it starts an application of another kind, replaces modules, or looks at what the
 * application or its pages have stored.
 */
const SHARING_WINDOWS = {
  "sharing a page": ["promotions/src/*/**/*.e2e.test.ts"],
  "sharing an application": [
    "src/main/{budget,cell*,charts,clipboard,document,formatting,grid,lists,pages,pictures,report,tables}.e2e.test.ts",
  ],
};

/** A test with windows waits for these as often as it works, so there are more processes than processors. */
const PROCESSES = Math.floor(Math.min(1.5 * availableParallelism(), totalmem() / 1.5e9));

/** So many processes see to the files that share windows, while the others are at long ones. */
const PROCESSES_WITH_SHARED_WINDOWS = 3;

/**
 * The long tests, which run whole programs, come first. And no process has to go because the next file wants to share something else
 * than the one before it.
 */
class InGroups extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    let firstWindows = PROCESSES - PROCESSES_WITH_SHARED_WINDOWS;
    const groupOf = ({ project, moduleId }: TestSpecification) => {
      const sharing = Object.keys(SHARING_WINDOWS).indexOf(project.name);
      if (sharing >= 0) return 1 + sharing;
      if (moduleId.includes(".e2e.")) return firstWindows-- > 0 ? 0 : 3;
      if (project.config.isolate) return 4;
      return readFileSync(moduleId, "utf8").startsWith("// @vitest-environment") ? 5 : 6;
    };
    const grouped = (await super.sort(files)).map((file) => ({ file, group: groupOf(file) }));
    return grouped.sort((one, other) => one.group - other.group).map(({ file }) => file);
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
          exclude: [...configDefaults.exclude, ...SHARING, ...SHARING_PAGES, ...Object.values(SHARING_WINDOWS).flat()],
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
      ...Object.entries(SHARING_WINDOWS).map(([name, include]) => ({
        extends: true as const,
        test: { name, include, isolate: false, setupFiles: "scripts/build/closeWindows.ts" },
      })),
    ],
  },
});
