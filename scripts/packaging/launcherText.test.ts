/*
 * Runs the generated launcher in a real shell, with a small script in place of Node.js that logs
 * its calls. Each check goes through start, which empties the log, runs the launcher and returns
 * its exit status with the logged calls. The checks share one data folder and build on files that
 * earlier ones wrote, so their order matters.
 */
import { execFileSync, spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { chmodSync, copyFileSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { launcherText } from "./launcherText.ts";

/**
 * Has the 8-4-4-4-12 form that the launcher's file pattern requires of an operation's folder.
 */
const ID = "0b8f2f6e-3c55-4d0e-9f5b-2f7c6a1d9e10";

test("the launcher starts the application, and starts the coordinator if a version fails during an update", () => {
  const folder = temporaryFolder();
  const home = join(folder, "дом с пробелом");
  const launcher = join(folder, "launcher");
  mkdirSync(home);
  // Replaces Node.js: logs its arguments, and fails for the application if FAILURE is set.
  const node = `#!/bin/sh\necho "$@" $ZORVY_REQUESTED_DOCUMENT >> "${folder}/log"\ncase "$1" in */main.js) exit "\${FAILURE:-0}" ;; esac\n`;
  for (const [path, text] of [
    [join(home, "node"), node],
    [launcher, launcherText("editor", home)],
  ] as const) {
    writeFileSync(path, text);
    chmodSync(path, 0o755);
  }
  copyFileSync("scripts/packaging/start-with-browser.pl", join(home, "start-with-browser.pl"));
  const main = `${home}/dist/main/main.js`;
  const start = (FAILURE: string, ...words: string[]) => {
    writeFileSync(join(folder, "log"), "");
    const env = { ...process.env, XDG_CONFIG_HOME: folder, FAILURE };
    const { status } = spawnSync(launcher, words, { env, cwd: folder });
    return { status, ran: readFileSync(join(folder, "log"), "utf8").trim().split("\n") };
  };
  expect(start("3", "Мой договор.docx")).toEqual({ status: 3, ran: [`${main} Мой договор.docx`] });

  const data = join(folder, "editor");
  const operation = join(data, "updater/operations", ID);
  const coordinatorSha256 = "a".repeat(64);
  const request = JSON.stringify({ coordinatorSha256, createdAt: 1 });
  mkdirSync(operation, { recursive: true });
  writeFileSync(join(operation, "request.json"), request);
  const digest = createHash("sha256").update(request).digest("hex");
  const resumed = `${data}/updater/bin/${coordinatorSha256}/update-coordinator ${data} ${ID} ${digest}`;
  expect(start("0")).toEqual({ status: 0, ran: [main] });
  // The status is 0 although the application failed with 1, because the launcher turns into the
  // coordinator, for which the logging script exits with 0.
  expect(start("1")).toEqual({ status: 0, ran: [main, resumed] });
  // Without the "--" before it, realpath would read the name with the hyphen as options. The
  // coordinator gets absolute paths.
  const documents = ["-смета.xlsx", "договор.docx"];
  for (const name of documents) writeFileSync(join(folder, name), "");
  const paths = documents.map((name) => join(folder, name)).join(" ");
  expect(start("1", ...documents).ran).toEqual([`${main} ${documents.join(" ")}`, `${resumed} ${paths}`]);
  // With this argument the launcher replaces itself with the application, so status 1 reaches the
  // caller and no coordinator starts, although the update is unfinished.
  const health = "--zorvy-updater-health-endpoint=/tmp/x";
  expect(start("1", health)).toEqual({ status: 1, ran: [`${main} ${health}`] });

  // A result ends an operation unless it contains REPAIR_REQUIRED, so the coordinator still starts
  // here, but not after "{}".
  writeFileSync(join(operation, "result.json"), '{"status":"REPAIR_REQUIRED"}');
  expect(start("1")).toEqual({ status: 0, ran: [main, resumed] });
  writeFileSync(join(operation, "result.json"), "{}");
  expect(start("1")).toEqual({ status: 1, ran: [main] });
  execFileSync("mv", [operation, `${operation}.abandoned-1`]);
  expect(start("1").ran).toHaveLength(1);
});
