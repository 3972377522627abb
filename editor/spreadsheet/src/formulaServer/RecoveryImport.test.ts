// @vitest-environment happy-dom
// @vitest-environment-options {"settings": {"fetch": {"disableSameOriginPolicy": true}}}
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { ServerRefusal } from "../outside/ServerRefusal.ts";
import { RECOVERY_RECORD_KEY, RecoveryImport } from "./RecoveryImport.ts";

/** `answers` are responses: numbers are status codes, other values are bodies. */
async function follow(record: string | undefined, answers: (number | boolean | null)[], timeoutMs = 60_000) {
  const asked: string[] = [];
  const server = createServer(async (request, response) => {
    for await (const chunk of request) asked.push(`${chunk}`);
    // The last answer is never removed, so it repeats: `[null]` answers `null` to any number of
    // requests, while `[null, 500, true]` gives `null`, then 500, then `true` from there on.
    const answer = answers.length > 1 ? answers.shift() : answers[0];
    if (typeof answer === "number") response.writeHead(answer);
    response.end(JSON.stringify(typeof answer === "number" ? null : answer));
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  class TestedImport extends RecoveryImport {
    protected override readonly intervalMs = 5;
    protected override readonly timeoutMs = timeoutMs;
    protected override readonly requester = {
      async recoveryOutcome(body: string) {
        const response = await fetch(address, { method: "POST", body });
        if (!response.ok) throw new ServerRefusal(response.status);
        // `null` becomes `undefined` as in `route`, because polling goes on only while the outcome
        // is `undefined`.
        return ((await response.json()) as boolean | null) ?? undefined;
      },
    };
  }
  // The storage outlasts a single call of `follow`, so it is emptied first. The record must be
  // there before `runInit`, since `init` reads it once.
  sessionStorage.clear();
  if (record) sessionStorage.setItem(RECOVERY_RECORD_KEY, record);
  const recovery = new TestedImport();
  // Runs after construction, when the overriding fields have replaced the interval, timeout and
  // requester of the base class.
  recovery.runInit();
  onTestFinished(() => recovery.destroy());
  return { recovery, asked };
}

test.each<["ready" | "failed", number, ...(number | boolean | null)[]]>([
  ["ready", 3, null, 500, true],
  ["failed", 2, null, false],
  ["failed", 1, 404],
])(
  "the status of recovered edits is requested until it is %s, in %i requests",
  async (status, requests, ...answers) => {
    const { recovery, asked } = await follow("7", answers);
    await expect.poll(() => recovery.status).toBe(status);
    // In the first case `null` and 500 leave the outcome open and `true` settles it, which makes
    // three requests with the body "7". The storage is already empty, as the key is removed before
    // the status is set.
    expect([asked, sessionStorage.length]).toEqual([Array(requests).fill("7"), 0]);
  },
);

test("no request is sent without recovered edits, and requests stop after a while with them", async () => {
  const { recovery, asked } = await follow("7", [null], 300);
  await expect.poll(() => recovery.status).toBe("failed");
  // With 5 ms between requests and 300 ms in all, several requests fit in before polling gives up.
  expect(asked.length).toBeGreaterThan(1);
  expect((await follow(undefined, [true])).asked).toEqual([]);
});
