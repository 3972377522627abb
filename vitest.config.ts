import { readFileSync } from "node:fs";
import { availableParallelism, totalmem } from "node:os";
import { configDefaults, defineConfig, type Plugin } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { decorators } from "./scripts/build/decorators.ts";
import { scriptText } from "./scripts/build/scriptText.ts";
import { compileTestedModules, testedModules } from "./scripts/build/testedModules.ts";

/** These replace modules or choose certificates, and others may have loaded the usual ones. */
const CHOOSING_MODULES = [
  "AutoRecoverManager",
  "DesktopMaintenance",
  "DesktopSessionStore",
  "DeveloperTools",
  "PushSocket",
  "WindowManager",
  "checkTarget",
  "collectSystemLogs",
  "dialogPrograms",
  "revisionSwitches",
  "systemFetch",
].join("|");

/**
 * Loading the models and managers takes longer than most of their tests, so the files of tests share processes. A file isn't among
 * them if it declares what a process has only one of, as a kind of node.
 */
const SHARING = [
  "packages/{calculation,core,formulas,graphics,grid,instructions,mapper,ranges,sheet-operations}/**",
  "packages/{core-contracts,desktop,desktop-ipc,desktop-shell,files,signals,updater,utils,workbook}/**",
  "packages/zizove/src/{common,model,ranges,transforms}/**",
  "served/{egwalker,sdrf,session-client,shared-workbook}/**",
  "src/{conversion,printing,updater}/**",
].map((folder) => `${folder}/!(*.e2e|${CHOOSING_MODULES}).test.ts`);

/**
 * These share processes too, but not with those above: both set up the fonts and services that they need as they load. A file
 * isn't among them if it replaces modules, since others may have loaded the real ones, or counts those that run.
 */
const SHARING_PAGES = [
  "{devtools,editor/*,served/{document-crdt,promotions,services-menu,session},ui/*}/src/**/!(*.e2e|spelling|typeAlone).test.ts",
];

/** Of these, each file chooses how its process keeps the edits of a text, and that outlasts the file. */
const SHARING_HISTORIES = [
  "served/document-crdt/src/**/*.test.ts",
  "served/session/src/{desktop/SyncedLocalSession,document/CommandExchange,document/sharedEvents}.test.ts",
];

/**
 * To start an application with its browser takes longer than many a test in its windows, so one file after another goes on with what a
 * process has started. A file isn't among them if it starts an application or browser of another kind, replaces modules, or looks at
 * what the application or its pages have stored.
 */
const SHARING_WINDOWS = {
  "sharing an application": [
    "src/main/{budget,cell*,charts,clipboard,closing,diagnostics,document,formatting,grid}.e2e.test.ts",
    "src/main/{links,lists,localFiles,pages,pictures,report,review,search,sheetPages,tables,typing,workbook}.e2e.test.ts",
  ],
  "sharing the developers' tools": [
    "devtools/src/{devtools,pages/profilePlugins,pages/{document,spreadsheet}/*,tools/{fields,tree}/*}.e2e.test.ts",
  ],
  "sharing a browser": [
    "served/session/src/**/*.e2e.test.ts",
    "served/services-menu/src/{banner,onboardings}/*.e2e.test.ts",
  ],
  "sharing a page": ["served/promotions/src/*/**/*.e2e.test.ts"],
};

/**
 * The pages of a site share a process here. The developers' tools watch one that hangs, and so would all others; those that share a
 * browser have pages killed one by one.
 */
const KEEPING_PAGES_TOGETHER = ["sharing an application"];

/** A test with windows waits for these as often as it works, so there are more processes than processors. */
const PROCESSES = Math.floor(Math.min(1.5 * availableParallelism(), totalmem() / 1.5e9));

/** So many processes begin with the files that share windows, while the others are at long ones. */
const PROCESSES_WITH_SHARED_WINDOWS = 3;

/**
 * A process goes on with the next file only if that wants to share the same thing, so these stay together. Few processes are free for
 * the first ones to share something, of which there is little, and the last ones with windows are short.
 */
const ORDER = [
  "installing updates",
  "long, with windows",
  "sharing the developers' tools",
  "sharing a page",
  "sharing a browser",
  "with windows",
  "sharing an application",
  "alone",
  "sharing histories",
  "standing in for a page",
  "others",
];

/** So many files of tests are worth compiling all modules at once. */
const MANY_FILES = 60;

class InOrder extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    if (files.length >= MANY_FILES && !this.ctx.config.watch) await compileTestedModules();
    let longOnes = PROCESSES - PROCESSES_WITH_SHARED_WINDOWS;
    const groupOf = ({ project, moduleId }: TestSpecification) => {
      // Few files with histories take long, and the last processor would be at them alone.
      if (project.name in SHARING_WINDOWS || project.name === "sharing histories") return project.name;
      // These wait more than they work, and longer than all others.
      if (/\/update\w*\.e2e\./.test(moduleId)) return "installing updates";
      if (moduleId.includes(".e2e.")) return longOnes-- > 0 ? "long, with windows" : "with windows";
      if (project.config.isolate) return "alone";
      return readFileSync(moduleId, "utf8").startsWith("// @vitest-environment") ? "standing in for a page" : "others";
    };
    const placed = (await super.sort(files)).map((file) => ({ file, place: ORDER.indexOf(groupOf(file)) }));
    return placed.sort((one, other) => one.place - other.place).map(({ file }) => file);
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
  plugins: [decorators(), scriptText(), testedModules(), processes],
  test: {
    globalSetup: ["scripts/build/testCertificate.ts", "scripts/build/testBrowser.ts"],
    reporters: ["default"],
    silent: "passed-only",
    // These limits end tests that hang. No test is about speed, and all must hold on a busy machine.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    sequence: { sequencer: InOrder },
    projects: [
      {
        extends: true,
        test: {
          name: "alone",
          include: ["{packages,src,ui,editor,renderer,served,devtools,scripts}/**/*.test.{ts,tsx}"],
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
        test: {
          name,
          include,
          isolate: false,
          setupFiles: [
            "scripts/build/closeWindows.ts",
            ...(KEEPING_PAGES_TOGETHER.includes(name) ? ["scripts/build/keepPagesTogether.ts"] : []),
          ],
        },
      })),
    ],
  },
});
