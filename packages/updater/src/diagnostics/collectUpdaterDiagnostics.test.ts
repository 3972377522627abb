/*
 * Tests the whole collection against real files in a temporary folder. The main test stores an
 * operation, adds logs and unusable files, and checks the order of the entries, their content and
 * the issues. It runs for a current and an abandoned operation, which must give the same report.
 * The second test checks that relative paths are refused and listed.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { createOperationStorage } from "../operation/createOperationStorage.ts";
import { initialOperationState } from "../operation/OperationState.ts";
import { abandonOperation } from "../operation/operationOwner.ts";
import { operationPaths } from "../operation/operationPaths.ts";
import { sampleRequest } from "../testing/sampleRequest.ts";
import { collectUpdaterDiagnostics } from "./collectUpdaterDiagnostics.ts";

test.each(["still counts", "was put aside"])(
  "a report describes an operation that %s, without secrets and process identities",
  async (fate) => {
    const userDataPath = temporaryFolder();
    const request = sampleRequest();
    const { operationId, healthNonce, sourceApplication } = request;
    const reference = await createOperationStorage({ userDataPath, request });
    const paths = operationPaths(userDataPath, operationId);
    const { startIdentity } = sourceApplication.mainProcess;
    // This state goes only into the journal. It reuses the start identity of the request's main
    // process, so one search covers both places.
    const state = { ...initialOperationState(reference, 5), targetProcess: { pid: 70, startIdentity } };
    // More than the limit of the report, so that its excerpt begins within a line.
    writeFileSync(paths.journal, `${JSON.stringify(state)}\n`.repeat(5000));
    // Puts the start identity into a log line as well, which has to be removed before the log
    // enters the report.
    writeFileSync(
      join(paths.operation, "coordinator.jsonl"),
      `{"message":"End","targetProcess":{"startIdentity":"${startIdentity}"}}\n`,
    );
    // Valid JSON but no valid result, so the issue is "unavailableOrInvalid", not "missing", and
    // there is no summary.
    writeFileSync(paths.result, "{}");
    // A folder whose name isn't that of an operation; it is passed over without an issue.
    mkdirSync(join(paths.operations, "другое"));
    const event = (updaterEvent: string) =>
      JSON.stringify({ additional: { updaterLogSchemaVersion: 1, updaterEvent } });
    // One foreign line and one updater event, for the two counts of 1 below.
    writeFileSync(join(userDataPath, "main.log"), `{"message":"else"}\n${event("check.requested")}\n`);

    // Has to follow the writes above, whose paths were determined before the operation was put
    // aside.
    if (fate === "was put aside") await abandonOperation(userDataPath, operationId);

    // With "win32", no system log command runs, whatever system the test runs on.
    const entries = await collectUpdaterDiagnostics(userDataPath, join(userDataPath, "main.log"), "win32");
    const textOf = (path: string) => Buffer.from(entries.find((entry) => entry.path === path)!.data).toString();
    const folder = `updater/operations/${operationId}`;
    // The order is that of the collection: main log, summaries, logs, and the closing document
    // last.
    expect(entries.map(({ path }) => path)).toEqual([
      "updater/main-log-events.jsonl",
      `${folder}/request-summary.json`,
      `${folder}/state-summary.json`,
      `${folder}/journal-summary.json`,
      `${folder}/journal.jsonl`,
      `${folder}/coordinator.jsonl`,
      "updater/collection.json",
    ]);
    const everything = entries.map(({ data }) => Buffer.from(data).toString()).join();
    // Compares the values found, not a boolean, so a failure shows which one got into the report.
    expect([healthNonce, startIdentity].filter((secret) => everything.includes(secret))).toEqual([]);
    // The limit is 1,048,576 bytes, which 5000 lines exceed from 210 bytes per line. That
    // `invalidEntries` is 0 shows that the line cut at the start isn't counted.
    expect(JSON.parse(textOf(`${folder}/journal-summary.json`))).toMatchObject({
      sourceTruncated: true,
      entryLimitReached: true,
      invalidEntries: 0,
      entries: expect.arrayContaining([expect.objectContaining({ targetProcessId: 70 })]),
    });
    expect(JSON.parse(textOf("updater/collection.json"))).toMatchObject({
      selectedOperationIds: [operationId],
      mainLogEvents: { matchedEvents: 1, ignoredLines: 1 },
      linuxJournal: { outcome: "notApplicable" },
      issues: [
        { operationId, file: "result.json", reason: "unavailableOrInvalid" },
        { operationId, file: "target-installer.log", reason: "missingOrUnavailable" },
        { operationId, file: "rollback-installer.log", reason: "missingOrUnavailable" },
      ],
    });
  },
);

test("a report lists relative paths as issues", async () => {
  // Nothing can be read from either path, so the closing document is the first entry.
  const [collection] = await collectUpdaterDiagnostics("updater", "main.log", "win32");
  const { issues } = JSON.parse(Buffer.from(collection!.data).toString());
  expect(issues).toEqual([{ reason: "invalidUserDataPath" }, { file: "main.log", reason: "pathUnavailable" }]);
});
