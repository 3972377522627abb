import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { readFile, rm } from "node:fs/promises";
import { join } from "node:path";
import { userEnvironment } from "@zorvy/desktop-shell/testing";
import { config } from "../config.ts";
import { DrivenApplication } from "./DrivenApplication.ts";
import { waitFor } from "./waitFor.ts";

/** Returns the folder of a user who has started the application before. */
export async function userFolder(): Promise<string> {
  // Starting the driven application also creates the build and the display.
  return join((await DrivenApplication.start()).folder, "user");
}

export async function userVariables(): Promise<NodeJS.ProcessEnv> {
  return { ...process.env, ...userEnvironment(await userFolder()), TMPDIR: process.env.TMPDIR };
}

/** Calls `look` while a program runs, and ends the program afterwards. */
export async function withProcess<T>(program: ChildProcess, look: (pid: number) => Promise<T>): Promise<T> {
  const ended = once(program, "exit");
  try {
    return await look(program.pid!);
  } finally {
    program.kill();
    await ended;
  }
}

/**
 * The command that users run. This shell replaces itself with the application, so the application receives the signal
 * that ends npm.
 */
export const START_COMMAND = ["npm", "start", "--script-shell=bash", "--"];
/** Starts only the application's own processes, without npm. */
export const APPLICATION_COMMAND = [process.execPath, "scripts/start.mjs"];

/**
 * Starts the built application. When its log contains a line with this text, `look` is called with the elapsed time.
 */
export async function startAsUser<T>(
  words: string,
  command: string[],
  look: (time: number, pid: number) => T,
): Promise<T> {
  const log = join(await userFolder(), config.identity.installerName, "logs/main.log");
  await rm(log, { force: true });
  const env = await userVariables();
  const begun = Date.now();
  const application = spawn(command[0]!, command.slice(1), { env, stdio: "ignore" });
  return withProcess(application, async (pid) => {
    const [line] = await waitFor(words, async () =>
      new RegExp(`^.*${words}.*\\n`, "m").exec(await readFile(log, "utf8").catch(() => "")),
    );
    return look(JSON.parse(line).additional.time - begun, pid);
  });
}
