import { readFileSync } from "node:fs";
import { availableParallelism, totalmem } from "node:os";
import { configDefaults, defineConfig, type Plugin } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { decorators } from "./scripts/build/decorators.ts";
import { scriptText } from "./scripts/build/scriptText.ts";
import { compileTestedModules, testedModules } from "./scripts/build/testedModules.ts";

/**
 * The name of a test file determines how it runs. Loading the models or starting the application takes longer than most
 * tests, so most files share a process:
 * - `*.test.ts` shares a process with all others of its part of the system, and must clean up after itself.
 * - `*.window.test.ts` also shares the application or browser that other files of its package have started.
 * - `*.alone.test.ts` and `*.alone.window.test.ts` have a separate process, because they replace modules, make choices
 *   that are permanent for a process, or start a different kind of application.
 */
const TESTS = ".test.{ts,tsx}";
const ALONE = `**/*.alone{,.window}${TESTS}`;
const WINDOWS = `**/*.window${TESTS}`;

/**
 * Groups of folders that share a process. When they are loaded, models and managers set up fonts and services
 * differently from pages.
 */
const SHARING = { models: "{packages,src,scripts}", pages: "{devtools,editor,renderer,served,ui}" };

/** Folders with several test files that share an application or browser. */
const SHARING_WINDOWS = ["src/main", "devtools", "served/promotions", "served/services-menu", "served/session"];

/**
 * More processes than processors, because tests with windows often wait for them. Each needs about 1.5 GB of memory.
 */
const PROCESSES = Math.floor(Math.min(1.5 * availableParallelism(), totalmem() / 1.5e9));

/** Number of test files from which compiling all modules at once is faster. */
const MANY_FILES = 60;

/**
 * Runs tests with windows first, because they take longest, and groups the others by environment, because a process is
 * only reused for the same one.
 */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    if (files.length >= MANY_FILES && !this.ctx.config.watch) await compileTestedModules();
    const projects = this.ctx.projects.map(({ name }) => name);
    const placeOf = ({ project, moduleId }: TestSpecification) => {
      const hasWindows = moduleId.includes(".window.");
      const standsInForPage = !hasWindows && readFileSync(moduleId, "utf8").startsWith("// @vitest-environment");
      return projects.indexOf(project.name) + (hasWindows ? 0 : projects.length) - (standsInForPage ? 0.5 : 0);
    };
    const placed = (await super.sort(files)).map((file) => ({ file, place: placeOf(file) }));
    return placed.sort((one, other) => one.place - other.place).map(({ file }) => file);
  }
}

/**
 * Sets the default number of processes. As an option of the projects, it would override the number on the command line.
 */
const processes: Plugin = {
  name: "zorvy:processes",
  configureVitest({ vitest }) {
    vitest.config.maxWorkers ??= PROCESSES;
  },
};

const project = (name: string, include: string[], exclude: string[], setupFile?: string) => ({
  extends: true as const,
  test: {
    name,
    include,
    exclude: [...configDefaults.exclude, ...exclude],
    isolate: !setupFile,
    setupFiles: [`scripts/build/${setupFile ?? "patientTests.ts"}`, "scripts/build/nameRepetition.ts"],
  },
});

export default defineConfig({
  plugins: [decorators(), scriptText(), testedModules(), processes],
  test: {
    globalSetup: ["scripts/build/testCertificate.ts", "scripts/build/testBrowser.ts"],
    reporters: ["default"],
    silent: "passed-only",
    // Only ends tests that hang. Tests don't measure speed, and must pass on a busy machine, too.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    sequence: { sequencer: LongestFirst },
    projects: [
      project(
        "alone",
        [ALONE, WINDOWS],
        SHARING_WINDOWS.map((folder) => `${folder}/**/!(*.alone).window${TESTS}`),
      ),
      ...SHARING_WINDOWS.map((folder) => project(folder, [`${folder}/${WINDOWS}`], [ALONE], "closeWindows.ts")),
      ...Object.entries(SHARING).map(([name, folders]) =>
        project(name, [`${folders}/**/*${TESTS}`], [ALONE, WINDOWS], "cleanProcess.ts"),
      ),
    ],
  },
});
