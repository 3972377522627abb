import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Measurements } from "@zorvy/desktop";
import { userEnvironment } from "@zorvy/desktop-shell/testing";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { config } from "./config.ts";
import { DrivenApplication, makeDocument, makeLongDocument, waitFor } from "./testing/index.ts";

/** Starts the built application with a file, as its user has done before. Answers when things happened since then. */
async function start(document: Uint8Array): Promise<{ window: number; model: number }> {
  // That one has made the build and the display.
  const folder = join((await DrivenApplication.start()).folder, "user");
  const log = join(folder, config.identity.installerName, "logs/main.log");
  const path = `${folder}.docx`;
  await Promise.all([writeFile(path, document), rm(log, { force: true })]);
  const env = { ...process.env, ...userEnvironment(folder), TMPDIR: process.env.TMPDIR };
  const begun = Date.now();
  const application = spawn(process.execPath, ["scripts/start.mjs", path], { env, stdio: "ignore" });
  const line = await waitFor("the summary of the opening", async () =>
    /^.*File open summary.*\n/m.exec(await readFile(log, "utf8").catch(() => "")),
  );
  application.kill();
  await once(application, "exit");
  const { main, renderer }: Measurements = JSON.parse(line[0]).additional.summary;
  return {
    window: main.timeOriginMs + main.marks.readyToShow! - begun,
    model: renderer!.timeOriginMs + renderer!.marks.snapshotReceived! - begun,
  };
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
] satisfies Benchmark<Uint8Array>[];
