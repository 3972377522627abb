/*
 * Measures what downloading a 500 MB artifact costs the process that runs it: one benchmark
 * returns the longest event loop delay in milliseconds, the other the growth of resident memory in
 * MB. Both get their `Download` from `prepare`, which starts an HTTPS server in a child process,
 * so that the work of sending counts in neither figure. They call `run` once between starting and
 * stopping the measurement, and kill the server afterwards.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { generate } from "selfsigned";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { ArtifactStore } from "../cache/ArtifactStore.ts";
import type { ArtifactDescriptor } from "../manifests/ReleaseManifest.ts";
import { ArtifactDownloads } from "./ArtifactDownloads.ts";

const MB = 1024 * 1024;
/**
 * Must be a multiple of the server's blocks of 65,536 bytes and of the 1 MB pieces that are
 * hashed: 500 MB are 8000 blocks or 500 pieces. Otherwise the bytes sent would not match
 * `content-length` and the digest.
 */
const SIZE = 500 * MB;

/** Sends zeros from a separate process. */
const SERVER = `
const { Readable } = require("node:stream");
const { KEY: key, CERT: cert, SIZE } = process.env;
const block = Buffer.alloc(65536);
function* blocks() { for (let sent = 0; sent < SIZE; sent += block.length) yield block; }
const server = require("node:https").createServer({ key, cert }, (request, response) => {
  response.writeHead(200, { etag: '"zeros"', "content-length": SIZE });
  Readable.from(blocks()).pipe(response);
});
server.listen(0, "127.0.0.1", () => console.log(server.address().port));
`;

interface Download {
  server: ChildProcess;
  run(): Promise<unknown>;
}

async function prepare(): Promise<Download> {
  const { private: KEY, cert: CERT } = await generate([{ name: "commonName", value: "127.0.0.1" }], { keyType: "ec" });
  // `env` replaces the whole environment, so the child sees just these three variables.
  const server = spawn(process.execPath, ["-e", SERVER], { env: { KEY, CERT, SIZE: String(SIZE) } });
  // The server prints its port once it listens, so waiting for the first output also waits until
  // it accepts connections.
  const [port] = await once(server.stdout, "data");
  // The certificate of this server isn't trusted.
  process.env.NODE_TLS_REJECT_UNAUTHORIZED = "0";
  const origin = `https://127.0.0.1:${Number(port)}`;
  // In the application, a manifest was downloaded before, which has already loaded the HTTP client of Node.js.
  await (await fetch(origin)).body?.cancel();
  const digest = createHash("sha256");
  // Hashes the zeros that the server will send, piece by piece, so that 500 MB are never held at
  // once.
  for (let hashed = 0; hashed < SIZE; hashed += MB) digest.update(Buffer.alloc(MB));
  const fileName = "editor.deb";
  const artifact: ArtifactDescriptor = {
    kind: "deb",
    fileName,
    url: `${origin}/${fileName}`,
    size: SIZE,
    sha256: digest.digest("hex"),
  };
  const store = new ArtifactStore({ userDataPath: temporaryFolder() });
  const artifacts = new ArtifactDownloads(store, { fetch, allowedUpdateOrigins: [origin] });
  return { server, run: async () => unwrap(await artifacts.downloadTarget(artifact, () => {})) };
}

export default [
  {
    name: "an update of 500 MB: the longest pause of the main process",
    limit: 50,
    rounds: 1,
    prepare,
    async run({ server, run }) {
      const delays = monitorEventLoopDelay({ resolution: 1 });
      delays.enable();
      await run();
      delays.disable();
      server.kill();
      // The histogram counts in nanoseconds: 50,000,000 becomes 50.
      return delays.max / 1e6;
    },
  },
  {
    name: "an update of 500 MB: the memory that it takes beside",
    limit: 50,
    unit: "MB",
    rounds: 1,
    prepare,
    async run({ server, run }) {
      gc?.();
      const before = process.memoryUsage.rss();
      let most = before;
      // The peak is sampled every 20 ms and starts at `before`, so the result can't be negative.
      const watch = setInterval(() => (most = Math.max(most, process.memoryUsage.rss())), 20);
      await run();
      clearInterval(watch);
      server.kill();
      return (most - before) / MB;
    },
  },
] satisfies Benchmark<Download>[];
