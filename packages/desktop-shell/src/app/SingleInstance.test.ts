import { existsSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { SingleInstance } from "./SingleInstance.ts";

test("one instance holds a folder, and hears of others until it lets go", async () => {
  const folder = temporaryFolder();
  const onStart = vi.fn();
  const first = new SingleInstance(onStart);
  const second = new SingleInstance(vi.fn());
  expect([first.acquire(folder), first.acquire(folder), second.acquire(folder)]).toEqual([true, true, false]);
  const start = { commandLine: ["отчёт.docx"], workingFolder: "/home" };
  await second.passOn(start);
  expect(onStart.mock.calls).toEqual([[start]]);
  first.release();
  expect([first.findOther(), second.acquire(folder), first.findOther()]).toEqual([false, true, true]);
  expect(first.acquire(folder)).toBe(false);
  second.release();
});

test("the lock of a process that has gone is free, also when its number was given to another", () => {
  const folder = temporaryFolder();
  const gone = new SingleInstance(vi.fn());
  gone.acquire(folder);
  const [name] = readdirSync(folder);
  const holder = JSON.parse(readFileSync(join(folder, name!), "utf8"));
  for (const change of [{ pid: 2 ** 22 + 1 }, { started: "another time" }]) {
    const [name] = readdirSync(folder);
    writeFileSync(join(folder, name!), JSON.stringify({ ...holder, ...change }));
    const next = new SingleInstance(vi.fn());
    expect(next.acquire(folder)).toBe(true);
    expect([readdirSync(folder).length, existsSync(holder.address)]).toEqual([1, false]);
    next.release();
  }
});
