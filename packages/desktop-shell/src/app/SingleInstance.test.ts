/*
 * Lets several `SingleInstance` objects in one process compete for a folder, with real lock files
 * and sockets. Each has its own `InstanceLock`, which knows only the number that it created
 * itself, so the others count as foreign holders although the process id is the same. An instance
 * has to fail to acquire the lock before it can forward a launch, since that is how it learns the
 * holder's address.
 */
import { chmodSync, existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { withResolvers } from "@zorvy/utils";
import { expect, onTestFinished, test, vi } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { SingleInstance } from "./SingleInstance.ts";

test("one instance holds a folder, keeps out other users, and receives second launches until it releases the lock", async () => {
  const folder = temporaryFolder();
  chmodSync(folder, 0o755);
  const onStart = vi.fn(async () => {});
  const first = new SingleInstance(onStart);
  const second = new SingleInstance(async () => {});
  expect([first.acquire(folder), first.acquire(folder), second.acquire(folder)]).toEqual([true, true, false]);
  if (process.platform !== "win32") expect(statSync(folder).mode & 0o777).toBe(0o700);
  const start = { commandLine: ["отчёт.docx"], workingFolder: "/home" };
  expect(await second.forward(start)).toBe(true);
  expect(onStart.mock.calls).toEqual([[start]]);
  first.release();
  // The order matters: the released file is empty, so no holder is found until `second` has
  // created the next one.
  expect([first.findOther(), second.acquire(folder), first.findOther()]).toEqual([false, true, true]);
  expect(first.acquire(folder)).toBe(false);
  second.release();
});

test("an instance can end although the folder of its lock was deleted", () => {
  const folder = join(temporaryFolder(), "unplugged");
  const instance = new SingleInstance(async () => {});
  instance.acquire(folder);
  // Emptying the lock file fails now, which `release` has to tolerate.
  rmSync(folder, { recursive: true });
  expect(() => instance.release()).not.toThrow();
});

test("if the running instance ends before it has received some launches, the first of them receives the others", async () => {
  const folder = temporaryFolder();
  const reached = withResolvers<void>();
  const ending = new SingleInstance(() => {
    reached.resolve();
    // Never settles, so launches stay unanswered until `release` closes their sockets.
    return new Promise(() => {});
  });
  ending.acquire(folder);
  const heard: string[] = [];
  const start = async (name: string) => {
    const instance = new SingleInstance(async ({ commandLine }) => void heard.push(...commandLine));
    onTestFinished(() => instance.release());
    // `forward` gives up only when it finds no running holder, so the lock is worth another try
    // then.
    while (!instance.acquire(folder)) {
      if (await instance.forward({ commandLine: [name], workingFolder: "/" })) return;
    }
    heard.push(name);
  };
  const starts = ["a", "b", "c"].map(start);
  // Ensures that at least one launch is already waiting for its answer when the holder ends.
  await reached.promise;
  expect(heard).toEqual([]);
  ending.release();
  await Promise.all(starts);
  // Sorted, because any of the three may win the lock.
  expect(heard.sort()).toEqual(["a", "b", "c"]);
});

test("the lock of an ended process is free, even if its process id was reused", () => {
  const folder = temporaryFolder();
  const gone = new SingleInstance(async () => {});
  gone.acquire(folder);
  const [name] = readdirSync(folder);
  const holder = JSON.parse(readFileSync(join(folder, name!), "utf8"));
  // The first id is above those that Linux assigns, so no process is found. The second keeps the
  // id of this running process, so only the start time differs.
  for (const change of [{ pid: 2 ** 22 + 1 }, { started: "another time" }]) {
    // Read again, because each takeover replaces the file with one of a higher number:
    // `instance-1`, then `instance-2`.
    const [name] = readdirSync(folder);
    writeFileSync(join(folder, name!), JSON.stringify({ ...holder, ...change }));
    const next = new SingleInstance(async () => {});
    expect(next.acquire(folder)).toBe(true);
    expect([readdirSync(folder).length, existsSync(holder.address)]).toEqual([1, false]);
    next.release();
  }
});
