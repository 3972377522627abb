/*
 * Checks that `withCancellation` hands a working signal to the fetch it wraps: first with a fake
 * that reports the signal's state, then with a real request to a silent local server.
 */
import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { createServer } from "node:net";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { combineAbortSignals } from "@zorvy/utils";
import { expect, onTestFinished, test } from "vitest";
import { NetworkSystem } from "./NetworkSystem.ts";
import { systemFetch } from "./systemFetch.ts";

test("a request is aborted by the caller's signal, whichever argument contains it", async () => {
  // The body is `true` or `false`, which `json()` reads back as a boolean. Even a call without a
  // signal must get one here.
  const ask = NetworkSystem.withCancellation(async (_, init) => new Response(`${init!.signal!.aborted}`));
  const [address, signal] = ["https://server.invalid", AbortSignal.abort()];
  const answers = await Promise.all([ask(address), ask(address, { signal }), ask(new Request(address, { signal }))]);
  expect(await Promise.all(answers.map((answer) => answer.json()))).toEqual([false, true, true]);
});

test("a time limit survives garbage collection while a server doesn't respond", { timeout: 60_000 }, async () => {
  const server = createServer(() => {});
  await once(server.listen(0, "127.0.0.1"), "listening");
  setFlagsFromString("--expose-gc");
  // The flag is set while the process runs, so `gc` is taken from a fresh context. At 20 ms,
  // collections can run many times within the 300 ms limit.
  const collecting = setInterval(runInNewContext("gc"), 20);
  onTestFinished(() => {
    clearInterval(collecting);
    server.close();
  });
  const ask = NetworkSystem.withCancellation(systemFetch);
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The second limit is joined with a signal that never aborts.
  const limits = [
    AbortSignal.timeout,
    (ms: number) => combineAbortSignals(new AbortController().signal, AbortSignal.timeout(ms)),
  ];
  const answers = await Promise.allSettled(limits.map((limit) => ask(address, { signal: limit(300) })));
  expect(answers).toMatchObject(limits.map(() => ({ status: "rejected", reason: { name: "TimeoutError" } })));
});
