import { writeFileSync } from "node:fs";
import type { Sandbox } from "./Sandbox.ts";

/** The path of the plan in a sandbox. The file is empty after the plan was executed. */
const PLAN = "/var/lib/kill-plan";
const PROGRAMS = ["update-coordinator", "install-helper"] as const;
export const PACKAGE_SCRIPTS = ["prerm", "preinst", "postrm", "postinst"] as const;
const VICTIMS = ["dpkg", "helper", "helper and coordinator", "all"] as const;

/**
 * When to kill something, and what. A program of the updater is killed before it writes its n-th change to the disk.
 * During a script of a package, dpkg, the helper, both programs of the updater, or all of them are killed.
 */
export type KillPlan =
  | `${(typeof PROGRAMS)[number]} at ${number}`
  | `${string} ${(typeof PACKAGE_SCRIPTS)[number]}: ${(typeof VICTIMS)[number]}`;

/**
 * Returns all possible kills while one of two versions replaces the other, in groups. If a kill doesn't happen, the
 * rest of its group can't happen either.
 */
export function* killPlans(versions: readonly string[]): Generator<Iterable<KillPlan>> {
  for (const program of PROGRAMS) yield stepsOf(program);
  for (const version of versions) {
    for (const script of PACKAGE_SCRIPTS) yield VICTIMS.map((victim): KillPlan => `${version} ${script}: ${victim}`);
  }
}

function* stepsOf(program: (typeof PROGRAMS)[number]): Generator<KillPlan> {
  for (let step = 1; ; step++) yield `${program} at ${step}`;
}

/** Loaded before the program. It counts the calls that write permanent changes. */
const KILLER = `
const { readFileSync, promises, writeFileSync } = require("node:fs");
const { basename } = require("node:path");
const plan = readFileSync("${PLAN}", "utf8");
const own = plan.startsWith(basename(process.argv[1])) ? Number(plan.split(" at ")[1]) : 0;
let steps = 0;
const before = (object, name) => {
  const act = object[name];
  object[name] = function (...words) {
    if (++steps === own) {
      writeFileSync("${PLAN}", "");
      process.kill(process.pid, "SIGKILL");
    }
    return act.apply(this, words);
  };
};
for (const name of ["rename", "rm"]) before(promises, name);
const { open } = promises;
promises.open = async (...words) => {
  const file = await open(...words);
  for (const name of ["sync", "datasync"]) before(file, name);
  return file;
};
`;

/** Runs Node.js, with the killer if the sandbox contains one. */
export const killableNode = `#!/bin/sh
[ -e ${PLAN}.cjs ] && set -- --require ${PLAN}.cjs "$@"
exec ${process.execPath} "$@"
`;

/**
 * Returns a script of a package that executes the kill planned for it. Afterwards, the remaining processes have time to
 * continue.
 */
export function killingScript(version: string, name: string): string {
  return `#!/bin/sh
plan=$(cat ${PLAN} 2> /dev/null)
case "$plan" in "${version} ${name}: "*) : > ${PLAN} ;; *) exit 0 ;; esac
case "$plan" in
  *": dpkg") kill -9 $PPID ;;
  *": helper") pkill -9 -f install-helper; sleep 1 ;;
  *": helper and coordinator") pkill -9 -f 'install-helper|update-coordinator'; sleep 1 ;;
  *": all") pkill -9 -f 'install-helper|update-coordinator'; kill -9 $PPID ;;
esac
`;
}

export async function planKill(sandbox: Sandbox, plan: KillPlan | ""): Promise<void> {
  for (const [path, text] of Object.entries({ [PLAN]: plan, [`${PLAN}.cjs`]: KILLER })) {
    writeFileSync(sandbox.pathOf(path), text);
    await sandbox.runAsAdministrator("chmod", "666", path);
  }
}

/** Returns whether the planned kill has happened. */
export async function wasKilled(sandbox: Sandbox): Promise<boolean> {
  return !(await sandbox.run("cat", PLAN));
}
