import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { readFile, rm } from "node:fs/promises";
import { join } from "node:path";
import { userEnvironment } from "@zorvy/desktop-shell/testing";
import { config } from "../config.ts";
import { DrivenApplication } from "./DrivenApplication.ts";
import { waitFor } from "./waitFor.ts";

/** The folder of a user who has started the application before. */
export async function userFolder(): Promise<string> {
  // That one has made the build and the display.
  return join((await DrivenApplication.start()).folder, "user");
}

export async function userVariables(): Promise<NodeJS.ProcessEnv> {
  return { ...process.env, ...userEnvironment(await userFolder()), TMPDIR: process.env.TMPDIR };
}

/** Looks at a program while it runs, and ends it. */
export async function during<T>(program: ChildProcess, look: (pid: number) => Promise<T>): Promise<T> {
  const ended = once(program, "exit");
  try {
    return await look(program.pid!);
  } finally {
    program.kill();
    await ended;
  }
}

/** What the user waits for. This shell gives its place to the application, which so hears when npm is ended. */
export const COMMAND = ["npm", "start", "--script-shell=bash", "--"];
/** The application's own processes, without npm. */
export const APPLICATION = [process.execPath, "scripts/start.mjs"];

/** Starts the built application. Once its log has a line with these words, `look` is told how long that took. */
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
  return during(application, async (pid) => {
    const [line] = await waitFor(words, async () =>
      new RegExp(`^.*${words}.*\\n`, "m").exec(await readFile(log, "utf8").catch(() => "")),
    );
    return look(JSON.parse(line).additional.time - begun, pid);
  });
}
