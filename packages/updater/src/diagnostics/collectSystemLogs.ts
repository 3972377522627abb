import { askSystemLog, ERROR_OUTPUT_BYTES, GRACE_MS, type LogAnswer, TIME_LIMIT_MS } from "./askSystemLog.ts";
import type { ReportCollection } from "./ReportCollection.ts";

export type SystemLogOutcome = "success" | "partial" | "failed" | "notApplicable";

interface SystemLog {
  program: string;
  /** How far back it is read, as the program is told and as the report says. */
  lookback: string;
  outputBytes: number;
  /** What the report calls each part of the log. */
  sources: Readonly<Record<string, readonly string[]>>;
}

const MB = 1024 * 1024;
const COMMON = ["--no-pager", "--output=json", "--all", "--utc", "--since", "-7 days"];

const LOGS: Readonly<Partial<Record<string, SystemLog>>> = {
  darwin: {
    program: "/usr/bin/log",
    lookback: "7d",
    outputBytes: 8 * MB,
    sources: {
      "macos-unified": [
        ...["show", "--style", "ndjson", "--info", "--debug", "--last", "7d"],
        ...["--predicate", 'subsystem == "com.lumoko.zorvy.updater"'],
      ],
    },
  },
  linux: {
    program: "/usr/bin/journalctl",
    lookback: "7 days",
    outputBytes: 4 * MB,
    sources: {
      "linux-journal-system-units": [...COMMON, "--unit", "zorvy-update-*"],
      "linux-journal-user-units": [...COMMON, "--user-unit", "zorvy-update-*"],
      "linux-journal-authorization": [...COMMON, "--unit", "polkit.service", "--unit", "systemd-logind.service"],
      "linux-journal-related-messages": [
        ...COMMON,
        "--grep",
        "(?i)zorvy|lumoko[-.]?scrivo|update-coordinator|install-helper",
      ],
    },
  },
};

/** Adds what the system has logged of the updates, where it keeps such a log. */
export async function collectSystemLogs(
  report: ReportCollection,
  platform: string,
): Promise<{ outcome: SystemLogOutcome; lookback: string | null }> {
  const log = LOGS[platform];
  if (!log) return { outcome: "notApplicable", lookback: null };
  const { program, lookback, outputBytes } = log;
  const sources = await Promise.all(
    Object.entries(log.sources).map(async ([source, words]) => {
      const answer = await askSystemLog({ program, words, outputBytes });
      const outcome = add(report, source, answer);
      const { stdout: _, stderr: __, error, ...ending } = answer;
      return { source, command: program, arguments: words, outcome, ...ending, error: error?.message ?? null };
    }),
  );
  const outcomes = sources.map(({ outcome }) => outcome);
  const some = outcomes.every((outcome) => outcome === "failed") ? "failed" : "partial";
  const outcome = outcomes.every((each) => each === "success") ? "success" : some;
  const limits = {
    timeoutMs: TIME_LIMIT_MS,
    terminationGraceMs: GRACE_MS,
    stdoutBytes: outputBytes,
    stderrBytes: ERROR_OUTPUT_BYTES,
  };
  const name = platform === "darwin" ? "macos-unified" : "linux-journal";
  report.addDocument(`updater/${name}-metadata.json`, { lookback, outcome, retention: "tail", limits, sources });
  return { outcome, lookback };
}

function add(report: ReportCollection, source: string, answer: LogAnswer): SystemLogOutcome {
  const { stdout, stderr, stdoutTruncated, stderrTruncated, timedOut, exitCode } = answer;
  const hasSucceeded = exitCode === 0 && !timedOut;
  if (stdout.length) report.addFile({ file: source }, `updater/${source}.jsonl`, stdout, stdoutTruncated);
  if (stderr.length) report.addFile({ file: source }, `updater/${source}-stderr.log`, stderr, stderrTruncated);
  const issues = {
    commandTimedOut: timedOut,
    commandFailed: !timedOut && !hasSucceeded,
    stdoutTruncated,
    stderrTruncated,
    commandReportedStderr: hasSucceeded && stderr.length > 0,
  };
  const found = Object.entries(issues).flatMap(([reason, isFound]) => (isFound ? reason : []));
  for (const reason of found) report.miss(reason, { file: source });
  if (!found.length) return "success";
  return stdout.length ? "partial" : "failed";
}
