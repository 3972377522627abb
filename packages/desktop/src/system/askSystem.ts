import { execFile } from "node:child_process";
import { createRequire } from "node:module";
import { promisify } from "node:util";
import type * as library from "systeminformation";

type Question = "osInfo" | "cpu" | "mem" | "graphics";
type Answers<Asked extends Question> = { [Name in Asked]: Awaited<ReturnType<(typeof library)[Name]>> };

const LIMIT_MS = 60_000;

const SCRIPT = `
  const [path, ...questions] = process.argv.slice(1);
  Promise.all(questions.map(async (name) => [name, await require(path)[name]()]))
    .then((answers) => console.log(JSON.stringify(Object.fromEntries(answers))));`;

/** Finds out what machine this is. A process of its own does that: the library takes megabytes, and can't be unloaded. */
export async function askSystem<Asked extends Question>(...questions: Asked[]): Promise<Answers<Asked>> {
  const words = ["-e", SCRIPT, createRequire(import.meta.url).resolve("systeminformation"), ...questions];
  const { stdout } = await promisify(execFile)(process.execPath, words, { timeout: LIMIT_MS, windowsHide: true });
  return JSON.parse(stdout);
}
