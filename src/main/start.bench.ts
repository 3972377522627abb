import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { mkdir, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { findBrowser } from "@zorvy/desktop-shell/testing";
import { sleep, unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { config } from "./config.ts";
import { createRecoveryCopy } from "./testing/createRecoveryCopy.ts";
import { DrivenApplication, makeLongDocument } from "./testing/index.ts";
import {
  APPLICATION_COMMAND,
  START_COMMAND,
  startAsUser,
  userFolder,
  userVariables,
  withProcess,
} from "./testing/startAsUser.ts";

const IDLE_MS = 8000;

async function runWith<T>(command: string[], document: Uint8Array, look: (time: number, pid: number) => T): Promise<T> {
  const path = `${await userFolder()}.docx`;
  await writeFile(path, document);
  return startAsUser("First page is painted", [...command, path], look);
}

const timeFirstPage = (document: Uint8Array) => runWith(START_COMMAND, document, (time) => time);
const timeList = () => startAsUser("Start window is ready", START_COMMAND, (time) => time);

/**
 * Returns the memory of a process and its descendants when they are idle, in MB. Shared memory is divided among the
 * processes that use it.
 */
async function restingMemory(pid: number): Promise<number> {
  await sleep(IDLE_MS);
  const read = (path: string) => readFile(path, "utf8").catch(() => "");
  const pids = [String(pid)];
  let kilobytes = 0;
  for (const id of pids) {
    kilobytes += Number(/^Pss:\s*(\d+)/m.exec(await read(`/proc/${id}/smaps_rollup`))?.[1] ?? 0);
    for (const thread of await readdir(`/proc/${id}/task`).catch(() => [])) {
      pids.push(...((await read(`/proc/${id}/task/${thread}/children`)).match(/\d+/g) ?? []));
    }
  }
  return kilobytes / 1024;
}

/** Returns how much more memory the application uses with a document than the browser with an empty window. */
async function memoryBeyondBrowser(document: Uint8Array): Promise<number> {
  const words = ["--app=data:,", "--no-first-run", `--user-data-dir=${await userFolder()}-browser`];
  if (process.getuid?.() === 0) words.push("--no-sandbox");
  const browser = spawn(findBrowser()!, words, { env: await userVariables(), stdio: "ignore" });
  const empty = await withProcess(browser, restingMemory);
  return (await runWith(APPLICATION_COMMAND, document, (_, pid) => restingMemory(pid))) - empty;
}

/**
 * Returns how much memory the window of a second document uses while it is open, and how much remains after it was
 * closed.
 */
async function memoryOfSecondWindow(): Promise<{ added: number; left: number }> {
  const application = await DrivenApplication.start();
  const open = async (name: string) => {
    const path = join(application.folder, name);
    await writeFile(path, short());
    return unwrap(await application.open(path), (reason) => new Error(reason));
  };
  const first = await open("first.docx");
  const before = await restingMemory(process.pid);
  const second = await open("second.docx");
  const added = (await restingMemory(process.pid)) - before;
  await second.close();
  const left = (await restingMemory(process.pid)) - before;
  await first.close();
  return { added, left };
}

/** Creates 5,000 known files and 200 unsaved documents. */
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
  for (let index = 0; index < 200; index++) createRecoveryCopy(await userFolder(), { offeredDaysAgo: index / 10 });
}

const short = () => makeLongDocument(1);

/** The browser only saves compiled code if it runs for a while and loads the code a second time. */
async function warmUp(): Promise<void> {
  for (let start = 0; start < 2; start++) await runWith(APPLICATION_COMMAND, short(), () => sleep(IDLE_MS / 2));
}

let warmedUp: Promise<void> | undefined;

function firstPage(what: string, limit: number, make: () => Uint8Array): Benchmark {
  const prepare = () => (warmedUp ??= warmUp()).then(() => make());
  return { name: `from the start to the first page of ${what}`, limit, prepare, run: timeFirstPage };
}

function memory(what: string, limit: number, run: () => Promise<number>): Benchmark {
  return { name: `the memory of all processes: ${what}`, limit, unit: "MB", rounds: 1, run };
}

export default [
  firstPage("a short document", 1000, short),
  firstPage("260 pages", 1400, makeLongDocument),
  firstPage("1,040 pages", 2800, () => makeLongDocument(260)),
  { name: "from the start to the list of the start window", limit: 1300, run: timeList },
  memory("a short document, beyond an empty browser", 120, () => memoryBeyondBrowser(short())),
  memory("260 pages, beyond an empty browser", 220, () => memoryBeyondBrowser(makeLongDocument())),
  memory("what a second document adds", 120, async () => (await memoryOfSecondWindow()).added),
  memory("what a closed document leaves", 20, async () => (await memoryOfSecondWindow()).left),
  // This comes last because with unsaved documents, the start window would open next to every document.
  {
    name: "from the start to the list of the start window, with 5,000 files and 200 copies",
    limit: 1300,
    prepare: makeHistory,
    run: timeList,
  },
] satisfies Benchmark[];
