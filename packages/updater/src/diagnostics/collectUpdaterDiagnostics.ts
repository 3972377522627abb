/*
 * Builds the updater's part of a support report in one shared `ReportCollection` and returns its
 * entries. The operations are listed first, then come the updater's lines from the main log, the
 * system's log and the files of the operations. These steps record problems as issues and let the
 * collection go on. The closing document is written last, since it lists the files and issues
 * gathered until then.
 */
import { lstat, readdir } from "node:fs/promises";
import { isAbsolute, join } from "node:path";
import { readLogTail } from "../files/readOwnFile.ts";
import { logUpdateEvent, measureDuration } from "../log/logUpdateEvent.ts";
import { operationPaths, operationsFolder, readFolderName } from "../operation/operationPaths.ts";
import { collectOperation, OPERATION_LIMITS } from "./collectOperation.ts";
import { collectSystemLogs } from "./collectSystemLogs.ts";
import { linesOf, parseLine } from "./logLines.ts";
import { type DiagnosticEntry, ReportCollection } from "./ReportCollection.ts";

const MAIN_LOG_BYTES = 4 * 1024 * 1024;
/**
 * Fills the place of a system log that the platform doesn't have, so that both keys are present in
 * the report.
 */
const NOT_APPLICABLE = { outcome: "notApplicable", lookback: null };

/**
 * Returns the files about updates for a support report. Never rejects: lists everything that can't be read in the
 * report.
 */
export async function collectUpdaterDiagnostics(
  userDataPath: string,
  mainLogPath: string,
  platform: string = process.platform,
): Promise<DiagnosticEntry[]> {
  const measured = measureDuration();
  const report = new ReportCollection();
  // The folder names are read once, here. If a folder is renamed before its turn below, its files
  // end up as issues.
  const operations = await listOperations(report, userDataPath);
  const selectedOperationIds = operations.map(({ operationId }) => operationId);
  const mainLogEvents = await collectEvents(report, mainLogPath);
  const systemLog = await collectSystemLogs(report, platform);
  for (const { operationId, folderName } of operations) {
    // The folder's actual name is passed on, as an abandoned operation may have been renamed.
    await collectOperation(report, operationPaths(userDataPath, operationId, folderName), operationId);
  }
  // `addDocument` turns the lists into JSON at once, so an issue added after this call would be
  // lost. The document itself isn't among `collectedFiles`, which `addFile` fills.
  report.addDocument("updater/collection.json", {
    schemaVersion: 1,
    collectedAt: new Date().toISOString(),
    selectedOperationIds,
    limits: { ...OPERATION_LIMITS, mainLogBytes: MAIN_LOG_BYTES },
    privacy: {
      rawRequestExcluded: true,
      processStartIdentitiesExcluded: true,
      sourcePrincipalExcluded: true,
      healthNonceExcluded: true,
      updaterLogRecordsUnredacted: true,
      macosUnifiedLogUnredacted: true,
      linuxJournalUnredacted: true,
      nativeCoordinatorErrorsMayContainSystemPaths: true,
      nativeInstallerOutputMayContainSystemPaths: true,
    },
    mainLogEvents,
    macosUnifiedLog: platform === "darwin" ? systemLog : NOT_APPLICABLE,
    linuxJournal: platform === "linux" ? systemLog : NOT_APPLICABLE,
    collectedFiles: report.collectedFiles,
    issues: report.issues,
  });
  // `entryCount` includes the closing document.
  const counts = { operationCount: selectedOperationIds.length, entryCount: report.entries.length };
  const issueCount = report.issues.length;
  logUpdateEvent("diagnostic.updaterCollection.completed", { ...counts, issueCount, ...measured() });
  return report.entries;
}

/** Returns the operations, newest first, including abandoned ones, which are the most interesting. */
async function listOperations(
  report: ReportCollection,
  userDataPath: string,
): Promise<{ operationId: string; folderName: string }[]> {
  // A relative path would depend on the process's working directory.
  if (!isAbsolute(userDataPath)) {
    report.miss("invalidUserDataPath");
    return [];
  }
  const { operations } = operationsFolder(userDataPath);
  let folderNames: string[];
  try {
    folderNames = await readdir(operations);
  } catch {
    // Also the result if the folder doesn't exist yet.
    report.miss("operationsDirectoryUnavailable");
    return [];
  }
  // The callbacks catch their own `lstat` errors, so one unreadable folder doesn't discard the
  // others.
  const found = await Promise.all(
    folderNames.map(async (folderName) => {
      const operationId = readFolderName(folderName)?.operationId;
      if (!operationId) return;
      try {
        // `lstat` doesn't follow links, so a link to a folder is left out.
        const status = await lstat(join(operations, folderName));
        return status.isDirectory() ? { operationId, folderName, time: status.mtimeMs } : undefined;
      } catch {
        // A coordinator may have renamed the folder of its abandoned operation since then.
        report.miss("operationDirectoryUnavailable", { operationId });
        return;
      }
    }),
  );
  // Folders changed at the same time are ordered by descending ID, "b" before "a", so the order
  // doesn't depend on `readdir`.
  return found
    .filter((operation) => operation !== undefined)
    .sort((a, b) => b.time - a.time || (a.operationId < b.operationId ? 1 : -1));
}

/** Adds the updater's own lines from the application's log. */
async function collectEvents(report: ReportCollection, mainLogPath: string) {
  const source = { file: "main.log" };
  // Undefined stands for a relative path and a failed result for an unreadable file, which get
  // different reasons below.
  const tail = isAbsolute(mainLogPath) ? await readLogTail(mainLogPath, MAIN_LOG_BYTES) : undefined;
  if (!tail?.ok) {
    report.miss(tail ? "missingOrUnavailable" : "pathUnavailable", source);
    return { matchedEvents: 0, ignoredLines: 0, sourceTruncated: false };
  }
  const { bytes, isTruncated: sourceTruncated } = tail.payload;
  const lines = linesOf(bytes, sourceTruncated);
  // The lines are shared with the rest of the application, so both the schema version and the
  // event name are required. Lines that don't parse count as ignored.
  const events = lines.filter((line) => {
    const additional = parseLine(line)?.additional;
    return additional?.updaterLogSchemaVersion === 1 && typeof additional.updaterEvent === "string";
  });
  if (events.length) {
    // Keeps the lines as they were logged, without removing private values.
    const data = Buffer.from(`${events.join("\n")}\n`);
    report.addFile(source, "updater/main-log-events.jsonl", data, sourceTruncated);
  } else report.miss("noUpdaterEvents", source);
  // For a log with one updater event and one other line, both counts are 1.
  return { matchedEvents: events.length, ignoredLines: lines.length - events.length, sourceTruncated };
}
