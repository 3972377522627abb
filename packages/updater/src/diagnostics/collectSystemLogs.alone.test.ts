/*
 * Tests how system logs are collected and judged, with `readSystemLog` mocked so that no log
 * command runs. `collect` gives prepared answers to the commands, runs the collection for a
 * platform and returns the report with its parsed metadata. One test covers the four Linux journal
 * sources with different problems, the other the macOS command.
 */
import { expect, test, vi } from "vitest";
import { collectSystemLogs } from "./collectSystemLogs.ts";
import { ReportCollection } from "./ReportCollection.ts";
import { type LogAnswer, readSystemLog } from "./readSystemLog.ts";

// The rest of the module stays real, because `collectSystemLogs` also imports its limits.
vi.mock("./readSystemLog.ts", async (original) => ({ ...(await original<object>()), readSystemLog: vi.fn() }));

/**
 * Without changes, this is a command that succeeded and printed nothing. `change` is spread last,
 * so its fields win over the defaults.
 */
const answer = (change: Partial<LogAnswer> & { printed?: string; complaint?: string } = {}): LogAnswer => ({
  stdout: Buffer.from(change.printed ?? ""),
  stderr: Buffer.from(change.complaint ?? ""),
  stdoutTruncated: false,
  stderrTruncated: false,
  timedOut: false,
  exitCode: 0,
  signal: null,
  error: null,
  ...change,
});

const collect = async (platform: string, answers: Record<string, LogAnswer>) => {
  vi.mocked(readSystemLog).mockImplementation(async ({ words }) => {
    // A key has to equal a whole argument of the command. The system units match none of the keys
    // in the first test and get the silent default.
    const asked = Object.keys(answers).find((word) => words.includes(word));
    return answers[asked ?? ""] ?? answer();
  });
  const report = new ReportCollection();
  const log = await collectSystemLogs(report, platform);
  // The metadata document is added after the output files, so it is the last entry.
  const metadata = JSON.parse(String(report.entries.at(-1)!.data));
  return { report, log, metadata, paths: report.entries.map(({ path }) => path) };
};

test("a report lists the output of each journal source, and what is missing", async () => {
  // The cause is a plain string, to check that it still appears as an error with a message in the
  // metadata.
  const missing = Object.assign(new Error("No journal"), { cause: "ENOENT" });
  const { report, log, metadata, paths } = await collect("linux", {
    "--user-unit": answer({ printed: "{}\n", complaint: "Some files are unreadable" }),
    "polkit.service": answer({ exitCode: null, error: missing }),
    "--grep": answer({ printed: "{}\n", timedOut: true, exitCode: null, signal: "SIGTERM", stdoutTruncated: true }),
  });
  // One source failed, but others have output, so the log as a whole is partial.
  expect(log).toEqual({ outcome: "partial", lookback: "7 days" });
  // Sources without output get no file; the metadata still describes them.
  expect(paths).toEqual([
    "updater/linux-journal-user-units.jsonl",
    "updater/linux-journal-user-units-stderr.log",
    "updater/linux-journal-related-messages.jsonl",
    "updater/linux-journal-metadata.json",
  ]);
  expect(metadata).toMatchObject({
    limits: { stdoutBytesPerSource: 4194304, stderrBytesPerSource: 262144 },
    sources: [
      { source: "system-units", outcome: "success", error: null },
      { source: "user-units", outcome: "partial" },
      { source: "authorization", outcome: "failed", error: { message: "No journal", cause: { message: "ENOENT" } } },
      { source: "related-messages", outcome: "partial", timedOut: true, signal: "SIGTERM" },
    ],
  });
  // A timeout isn't also listed as a failed command, although its exit code is null. Truncation is
  // listed in addition.
  expect(report.issues).toEqual([
    { file: "linux journal user-units stderr", reason: "commandReportedStderr" },
    { file: "linux journal authorization", reason: "commandFailed" },
    { file: "linux journal related-messages", reason: "commandTimedOut" },
    { file: "linux journal related-messages", reason: "stdoutTruncated" },
  ]);
});

test("error output of the macOS log command isn't an issue", async () => {
  const { report, log, metadata, paths } = await collect("darwin", {
    show: answer({ printed: "{}\n", complaint: "Skipping" }),
  });
  // The same kind of error output is an issue for the Linux user units above.
  expect([log, report.issues]).toEqual([{ outcome: "success", lookback: "7d" }, []]);
  expect(paths.slice(0, 2)).toEqual(["updater/macos-unified.jsonl", "updater/macos-unified-stderr.log"]);
  expect(metadata).toMatchObject({ command: "/usr/bin/log show", outcome: "success", exitCode: 0 });
});
