/*
 * Runs the log command of macOS or Linux, puts its output into the support report and returns how
 * complete it is. macOS needs one command, while Linux runs four journal queries whose outcomes
 * are combined. Both pass their answers to `add`, which stores the output, lists problems and
 * rates the command. A metadata document with the limits and the way the commands ended follows
 * the output. Other platforms add nothing.
 */
import { toError, toResult } from "@zorvy/utils";
import type { ReportCollection } from "./ReportCollection.ts";
import { ERROR_OUTPUT_BYTES, GRACE_MS, type LogAnswer, readSystemLog, TIME_LIMIT_MS } from "./readSystemLog.ts";

type Outcome = "success" | "partial" | "failed";

/** How complete the system's log is in a report, and the period that it covers. */
export interface SystemLog {
  outcome: Outcome | "notApplicable";
  /**
   * Written as the platform's command expects it, "7d" or "7 days"; null where no log applies.
   */
  lookback: string | null;
}

const MB = 1024 * 1024;

const UNIFIED_LOG = "/usr/bin/log";
const UNIFIED_LOG_BYTES = 8 * MB;
const PREDICATE = 'subsystem == "com.lumoko.zorvy.updater"';

const JOURNAL = "/usr/bin/journalctl";
const JOURNAL_BYTES = 4 * MB;
const JOURNAL_DAYS = "7 days";
/**
 * The minus makes the time relative: "-7 days" means seven days before now.
 */
const JOURNAL_WORDS = ["--no-pager", "--output=json", "--all", "--utc", "--since", `-${JOURNAL_DAYS}`];
/**
 * The keys become part of file names and issues in the report. A repeated `--unit` matches entries
 * of either unit.
 */
const JOURNAL_SOURCES = {
  "system-units": ["--unit", "zorvy-update-*"],
  "user-units": ["--user-unit", "zorvy-update-*"],
  authorization: ["--unit", "polkit.service", "--unit", "systemd-logind.service"],
  "related-messages": ["--grep", "(?i)zorvy|lumoko[-.]?scrivo|update-coordinator|install-helper"],
};

const RETENTION = { retention: "tail" };
/**
 * Imported from the module that runs the commands, so that the metadata follows changes there.
 */
const TIME_LIMITS = { timeoutMs: TIME_LIMIT_MS, terminationGraceMs: GRACE_MS };

/** Adds the system's log entries about updates, on systems with such a log. */
export async function collectSystemLogs(report: ReportCollection, platform: string): Promise<SystemLog> {
  if (platform === "darwin") return collectUnifiedLog(report);
  if (platform === "linux") return collectJournal(report);
  return { outcome: "notApplicable", lookback: null };
}

async function collectUnifiedLog(report: ReportCollection): Promise<SystemLog> {
  const lookback = "7d";
  // `log show` leaves out info and debug messages unless they are asked for.
  const words = ["show", "--style", "ndjson", "--info", "--debug", "--last", lookback, "--predicate", PREDICATE];
  const terminationFailure = "Failed to terminate macOS Unified Log command";
  const answer = await readSystemLog({
    program: UNIFIED_LOG,
    words,
    outputBytes: UNIFIED_LOG_BYTES,
    terminationFailure,
  });
  // Without `expectsSilence`, error output is stored but isn't an issue and doesn't lower the
  // outcome.
  const outcome = add(report, { file: "macos unified log", path: "updater/macos-unified" }, answer);
  report.addDocument("updater/macos-unified-metadata.json", {
    command: `${UNIFIED_LOG} show`,
    lookback,
    predicate: PREDICATE,
    outcome,
    ...RETENTION,
    limits: { ...TIME_LIMITS, stdoutBytes: UNIFIED_LOG_BYTES, stderrBytes: ERROR_OUTPUT_BYTES },
    ...endingOf(answer),
  });
  return { outcome, lookback };
}

async function collectJournal(report: ReportCollection): Promise<SystemLog> {
  // The queries run at the same time. `Promise.all` keeps the order of the sources, so the report
  // doesn't depend on which one ends first.
  const asking = Promise.all(
    Object.entries(JOURNAL_SOURCES).map(async ([source, ownWords]) => {
      const words = [...JOURNAL_WORDS, ...ownWords];
      const terminationFailure = `Failed to terminate Linux journal command ${source}`;
      const command = { program: JOURNAL, words, outputBytes: JOURNAL_BYTES, terminationFailure };
      return { source, words, answer: await readSystemLog(command) };
    }),
  );
  const collected = await toResult(asking);
  // One rejected query discards the answers of all four: `asked` is empty, the outcome is
  // "failed", and `collectionError` holds the cause. A command that merely ends badly is an
  // answer, not a rejection, if `readSystemLog` returns it as one.
  if (!collected.ok) report.miss("collectionFailed", { file: "linux journal" });
  const asked = collected.ok ? collected.payload : [];
  const sources = asked.map(({ source, words, answer }) => {
    const place = { file: `linux journal ${source}`, path: `updater/linux-journal-${source}` };
    const outcome = add(report, place, answer, { expectsSilence: true });
    return { source, command: JOURNAL, arguments: words, outcome, ...endingOf(answer) };
  });
  // `every` is true for an empty list, so without `collected.ok` a failed collection would count
  // as a success.
  const isWhole = collected.ok && sources.every(({ outcome }) => outcome === "success");
  // Error output counts here, unlike in `add`. If one source prints only to stderr and the others
  // print nothing, that source is "failed" but the whole is "partial".
  const hasSome = asked.some(({ answer }) => answer.stdout.length || answer.stderr.length);
  const outcome = isWhole ? "success" : hasSome ? "partial" : "failed";
  report.addDocument("updater/linux-journal-metadata.json", {
    lookback: JOURNAL_DAYS,
    outcome,
    ...RETENTION,
    limits: { ...TIME_LIMITS, stdoutBytesPerSource: JOURNAL_BYTES, stderrBytesPerSource: ERROR_OUTPUT_BYTES },
    collectionError: collected.ok ? null : summaryOf(toError(collected.error)),
    sources,
  });
  return { outcome, lookback: JOURNAL_DAYS };
}

/** Adds the output of a command, and lists its problems. With `expectsSilence`, any error output is one. */
function add(
  report: ReportCollection,
  { file, path }: { file: string; path: string },
  { stdout, stderr, stdoutTruncated, stderrTruncated, timedOut, exitCode, error }: LogAnswer,
  { expectsSilence = false } = {},
): Outcome {
  const errorFile = `${file} stderr`;
  if (stdout.length) report.addFile({ file }, `${path}.jsonl`, stdout, stdoutTruncated);
  if (stderr.length) report.addFile({ file: errorFile }, `${path}-stderr.log`, stderr, stderrTruncated);
  // The exit code alone isn't enough: a timeout or an error also rules out success.
  const hasSucceeded = exitCode === 0 && !timedOut && !error;
  // The first two conditions exclude each other, so a command that timed out isn't listed as
  // failed as well. Truncation can come on top of either.
  const issues = [
    timedOut && { reason: "commandTimedOut", file },
    !timedOut && !hasSucceeded && { reason: "commandFailed", file },
    stdoutTruncated && { reason: "stdoutTruncated", file },
    stderrTruncated && { reason: "stderrTruncated", file: errorFile },
    expectsSilence && hasSucceeded && stderr.length > 0 && { reason: "commandReportedStderr", file: errorFile },
  ].filter((issue) => !!issue);
  for (const issue of issues) report.miss(issue.reason, { file: issue.file });
  // A single issue, even mere truncation, prevents "success". A command that ends with 0 and
  // prints nothing has none.
  if (!issues.length) return "success";
  return stdout.length ? "partial" : "failed";
}

/** Returns how a command has ended, as JSON data. */
function endingOf({ timedOut, stdoutTruncated, stderrTruncated, exitCode, signal, error }: LogAnswer) {
  return { timedOut, stdoutTruncated, stderrTruncated, exitCode, signal, error: error && summaryOf(error) };
}

/**
 * Copies the fields because `JSON.stringify` skips an error's message and stack, which aren't
 * enumerable. Causes are followed recursively, and one that isn't an error is converted first.
 */
function summaryOf({ name, message, stack, cause }: Error): object {
  return { name, message, stack: stack ?? null, cause: cause === undefined ? null : summaryOf(toError(cause)) };
}
