import { expect, test } from "vitest";
import { NetworkSystem } from "./NetworkSystem.ts";

test("a request still ends with its caller's signal, wherever that is given", async () => {
  const ask = NetworkSystem.withCancellation(async (_, init) => new Response(`${init!.signal!.aborted}`));
  const [address, signal] = ["https://server.invalid", AbortSignal.abort()];
  const answers = await Promise.all([ask(address), ask(address, { signal }), ask(new Request(address, { signal }))]);
  expect(await Promise.all(answers.map((answer) => answer.json()))).toEqual([false, true, true]);
});
