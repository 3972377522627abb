import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Measurements } from "@zorvy/desktop";
import { userEnvironment } from "@zorvy/desktop-shell/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { config } from "./config.ts";
import { DrivenApplication, makeDocument, makeLongDocument, waitFor } from "./testing/index.ts";
import { leaveDraft } from "./testing/leaveDraft.ts";

/** The folder of a user who has started the application before. */
async function userFolder(): Promise<string> {
  // That one has made the build and the display.
  return join((await DrivenApplication.start()).folder, "user");
}

/** Starts the built application, and ends it once its log has a line with these words. Answers that, and when it began. */
async function runUntil(words: string, commandLine: string[]): Promise<{ line: any; begun: number }> {
  const folder = await userFolder();
  const log = join(folder, config.identity.installerName, "logs/main.log");
  await rm(log, { force: true });
  const env = { ...process.env, ...userEnvironment(folder), TMPDIR: process.env.TMPDIR };
  const begun = Date.now();
  const application = spawn(process.execPath, ["scripts/start.mjs", ...commandLine], { env, stdio: "ignore" });
  const [line] = await waitFor(words, async () =>
    new RegExp(`^.*${words}.*\\n`, "m").exec(await readFile(log, "utf8").catch(() => "")),
  );
  application.kill();
  await once(application, "exit");
  return { line: JSON.parse(line), begun };
}

/** Starts with a file. Answers when things happened since then. */
async function start(document: Uint8Array): Promise<{ window: number; model: number }> {
  const path = `${await userFolder()}.docx`;
  await writeFile(path, document);
  const { line, begun } = await runUntil("File open summary", [path]);
  const { main, renderer }: Measurements = line.additional.summary;
  return {
    window: main.timeOriginMs + main.marks.readyToShow! - begun,
    model: renderer!.timeOriginMs + renderer!.marks.snapshotReceived! - begun,
  };
}

/** Starts without a file. Answers when the start window had its list. */
async function startWithList(): Promise<number> {
  const { line, begun } = await runUntil("Start window is ready", []);
  return line.additional.time - begun;
}

/** Gives the user 5,000 known files and 200 drafts. */
async function makeHistory(): Promise<void> {
  const data = join(await userFolder(), config.identity.installerName);
  const file = (index: number) => [
    join(data, `${index}.docx`),
    { id: randomUUID(), lastOpen: Date.now() - index * 1e6 },
  ];
  const files = Array.from({ length: 5000 }, (_, index) => file(index));
  await mkdir(join(data, "resources"), { recursive: true });
  await writeFile(
    join(data, "resources/knownFiles.json"),
    JSON.stringify({ version: 1, files: Object.fromEntries(files) }),
  );
  await rm(join(data, "AutoRecover"), { recursive: true, force: true });
  for (let index = 0; index < 200; index++) leaveDraft(await userFolder(), index / 10);
}

const short = () => makeDocument(["Короткое письмо"]);

export default [
  { name: "from the start to a window", limit: 3000, prepare: short, run: async (file) => (await start(file)).window },
  {
    name: "from the start to the model of a short document",
    limit: 1500,
    prepare: short,
    run: async (file) => (await start(file)).model,
  },
  {
    name: "from the start to the model of 260 pages",
    limit: 4000,
    prepare: makeLongDocument,
    run: async (file) => (await start(file)).model,
  },
  { name: "from the start to the list of the start window", limit: 1300, run: startWithList },
  {
    name: "from the start to the list of the start window, with 5,000 files and 200 copies",
    limit: 1300,
    prepare: makeHistory,
    run: startWithList,
  },
] satisfies Benchmark[];
