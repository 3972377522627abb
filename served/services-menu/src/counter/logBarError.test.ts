/*
 * Reports two errors through the real queue and formatter, then decodes the one request body they
 * share to check the fields. Only the page's globals, the static settings and `fetch` are
 * replaced.
 */
import { staticSettingsStore } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { flushCounterLines, logBarError } from "./logBarError.ts";

afterEach(() => {
  service.destroy();
  vi.unstubAllGlobals();
});

it("an error is reported with truncated details, without values that JSON can't represent", () => {
  const fetch = vi.fn(async (_address: string, _options: RequestInit) => {});
  vi.stubGlobal("fetch", fetch);
  vi.stubGlobal("navigator", { userAgent: "Tests" });
  vi.stubGlobal("location", { origin: "https://docs.example", pathname: "/d" });
  vi.stubGlobal("AppSettings", { environment: "testing", services: { menu: { counter: "https://counter.example" } } });
  service.mock(staticSettingsStore, { values: {} });
  // Of these 31 lines, the report drops the first and keeps the next 20, which end with number 19.
  // The tabs become single spaces.
  const stack = ["Error", ...Array.from({ length: 30 }, (_, line) => `  at\t${line}`)].join("\n");
  const circle: Record<string, unknown> = {};
  // An object that contains itself makes `JSON.stringify` throw, so the second report goes out
  // without additional details.
  circle.self = circle;
  logBarError("", { stack, additional: { text: "a".repeat(600) }, env: "mock", service: "Scrivo" });
  logBarError("b".repeat(600), { additional: circle });
  flushCounterLines();
  // The queue is already empty, so this call must not send another request.
  flushCounterLines();
  expect(fetch).toHaveBeenCalledOnce();
  const [first, second] = `${fetch.mock.calls[0]![1].body}`
    .split("\r\n")
    .map((line) => Object.fromEntries(line.match(/-[\w-]+=[^,/]*/g)!.map((field) => field.split("="))));
  expect(first).toMatchObject({ "-msg": "Empty%20error", "-env": "mock", "-service": "Scrivo" });
  expect(decodeURIComponent(first!["-stack"]!)).toMatch(/^at 0; at 1; .*; at 19$/);
  expect(decodeURIComponent(first!["-additional"]!)).toHaveLength(500);
  expect(second).toMatchObject({ "-msg": "b".repeat(500), "-env": "testing" });
  expect(second).not.toHaveProperty("-additional");
  expect(second).not.toHaveProperty("-service");
});
