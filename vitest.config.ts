import { readFileSync } from "node:fs";
import { availableParallelism, totalmem } from "node:os";
import { configDefaults, defineConfig, type Plugin } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { decorators } from "./scripts/build/decorators.ts";
import { scriptText } from "./scripts/build/scriptText.ts";
import { compileTestedModules, testedModules } from "./scripts/build/testedModules.ts";

/**
 * The name of a file of tests says how it runs. Loading the models, or starting the application, takes longer than most
 * tests, so files go on in the processes of others:
 * - `*.test.ts` shares one with all others of its part of the system, and leaves it tidy,
 * - `*.window.test.ts` also goes on with the application or browser that others of its package have started,
 * - `*.alone.test.ts` and `*.alone.window.test.ts` have a process of their own: they replace modules, declare or choose
 *   what a
 *   process has only once, or start an application of another kind.
 */
const TESTS = ".test.{ts,tsx}";
const ALONE = `**/*.alone{,.window}${TESTS}`;
const WINDOWS = `**/*.window${TESTS}`;

/** Models and managers set up fonts and services otherwise than pages, as they load. */
const SHARING = { models: "{packages,src,scripts}", pages: "{devtools,editor,renderer,served,ui}" };

/** These packages have several files that share an application or browser. */
const SHARING_WINDOWS = ["src/main", "devtools", "served/promotions", "served/services-menu", "served/session"];

/** A test with windows waits for these as often as it works, so there are more processes than processors. */
const PROCESSES = Math.floor(Math.min(1.5 * availableParallelism(), totalmem() / 1.5e9));

/** So many files of tests are worth compiling all modules at once. */
const MANY_FILES = 60;

/**
 * What has windows takes longest, and a process goes on with the next file only if that wants the same surroundings.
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

/** As an option of the projects, it would win over the number that a command names. */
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
    // These limits end tests that hang. No test is about speed, and all must hold on a busy machine.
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
