/*
 * Starts one real page server on a temporary folder and sends it raw HTTP requests, checking who
 * gets an answer and with which status. All tests share that server and its log mock. Requests go
 * through a helper whose default headers pass the server's checks, so each refusal comes from what
 * a test overrides.
 */
import { once } from "node:events";
import { mkdirSync, writeFileSync } from "node:fs";
import { request } from "node:http";
import { join } from "node:path";
import { beforeAll, expect, test, vi } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { PAGE_ORIGIN, PageServer } from "./PageServer.ts";

const onLog = vi.fn();
let server: PageServer;
let port: number;

beforeAll(async () => {
  const folder = join(temporaryFolder(), "pages");
  mkdirSync(folder);
  writeFileSync(join(folder, "page.html"), "page");
  // Lies beside the served folder, so a 404 for it can't be put down to a missing file.
  writeFileSync(join(folder, "../secret.html"), "secret");
  server = await PageServer.start(folder, onLog);
  port = Number(server.resolverRule.split(":").at(-1));
});

interface Answer {
  status: number | "closed";
  text?: string;
}

function ask(path: string, headers: Record<string, string> = {}, method = "GET", body?: string): Promise<Answer> {
  return new Promise((resolve) => {
    const all = { host: "editor.localhost", cookie: `a=1; key=${server.key}`, ...headers };
    const question = request({ port, path, method, headers: all }, async (response) => {
      const chunks = await response.toArray();
      resolve({ status: response.statusCode!, text: chunks.join("") });
    });
    // The server destroys refused upgrades without a response, which arrives here as an error.
    question.on("error", () => resolve({ status: "closed" }));
    question.end(body);
  });
}

test("only a browser with the key can read pages, and no other files", async () => {
  expect(await ask("/page.html")).toEqual({ status: 200, text: "page" });
  expect((await ask("/page.html", { cookie: "" })).status).toBe(403);
  expect((await ask("/page.html", { cookie: "key=" })).status).toBe(403);
  expect((await ask("/page.html", { host: "example.com" })).status).toBe(403);
  expect((await ask("/../secret.html")).status).toBe(404);
  expect((await ask("/%2e%2e/secret.html")).status).toBe(404);
  expect((await ask("/?open=unknown")).status).toBe(404);
});

test("an opening serves one window, and stays available if the browser ends before it receives the response", async () => {
  const { address, redirectTo } = server.prepareOpening();
  const path = address.slice(PAGE_ORIGIN.length);
  // Uses its own connection, which closes with it.
  const gone = request({ port, path, headers: { host: "editor.localhost" }, agent: false }).on("error", () => {});
  gone.end();
  await once(gone, "finish");
  // This round trip gives the server time to take up the waiting request before it is destroyed;
  // the next one, to notice the end. Redirecting earlier would let the lost request use up the
  // opening.
  await ask("/page.html");
  gone.destroy();
  await ask("/page.html");
  redirectTo("/page.html");
  expect([(await ask(path)).status, (await ask(path)).status]).toEqual([302, 404]);
});

test("a port needs the key, the pages' origin and a valid path", async () => {
  const upgrade = { connection: "Upgrade", upgrade: "websocket", origin: PAGE_ORIGIN };
  // Each case breaks one condition and keeps the others valid.
  for (const [path, headers] of [
    ["/port/1", { ...upgrade, cookie: "key=wrong" }],
    ["/port/1", { ...upgrade, origin: "http://example.com" }],
    ["/other/1", upgrade],
  ] as const) {
    expect((await ask(path, headers)).status).toBe("closed");
  }
});

test("renderers can post log lines", async () => {
  const line = { level: "info", text: "Привет" };
  const post = (origin: string, body: string) => ask("/log", { origin }, "POST", body);
  // With a valid key but a foreign origin, the request misses the log branch and fails as a POST:
  // 405, not 403.
  expect((await post("http://example.com", JSON.stringify(line))).status).toBe(405);
  expect((await post(PAGE_ORIGIN, "{")).status).toBe(400);
  expect((await post(PAGE_ORIGIN, JSON.stringify(line))).status).toBe(204);
  // The mock is never reset, so no other test may post a valid line.
  expect(onLog.mock.calls).toEqual([[line]]);
});
