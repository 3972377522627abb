/*
 * Runs the health acknowledgement against a real socket server that plays the coordinator, and
 * against no server at all. Each test gets stored operation files and a private socket folder, and
 * the `acknowledge` helper reduces the result to one word that can be compared. The cases cover
 * the coordinator's answers, a decision found on disk, and the refusals that come before anything
 * is sent.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { afterEach, beforeEach, expect, test } from "vitest";
import { sampleRequest } from "../testing/sampleRequest.ts";
import { acknowledgeHealth } from "./acknowledgeHealth.ts";
import { createOperationStorage } from "./createOperationStorage.ts";
import { chooseHealthEndpoint, HEALTH_FOLDER } from "./healthEndpoint.ts";
import type { OperationReference } from "./OperationReference.ts";
import { operationPaths } from "./operationPaths.ts";

/**
 * The shortest timeout that the request schema allows. It also limits the exchange, so the case
 * without a listener ends after about a second.
 */
const request = sampleRequest({ healthCheckTimeoutMs: 1000 });
const { target, healthNonce } = request;
let userDataPath: string;
let operation: OperationReference;
let folder: string;
let endpoint: string;
// All tests use the same request and so the same operation ID, and creating storage fails if that
// operation's folder exists.
beforeEach(async () => {
  userDataPath = temporaryFolder();
  operation = await createOperationStorage({ userDataPath, request });
  // `mkdtempSync` appends random characters to the prefix and gives access to the owner alone.
  folder = mkdtempSync(HEALTH_FOLDER);
  endpoint = join(folder, "health.sock");
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const accepted = '{"schemaVersion":1,"status":"ACCEPTED"}';

// The last three answers break the framing: no newline at the end, two lines, and a line of 2000
// characters.
test.each([
  [`${accepted}\n`, "accepted"],
  ['{"schemaVersion":1,"status":"REJECTED"}\n', "rejected"],
  ['{"schemaVersion":1,"status":"PROGRESS"}\n', "unexpectedProgressResponse"],
  ['{"schemaVersion":1,"status":"FINE"}\n', "invalidResponse"],
  [accepted, "invalidFrame"],
  [`${accepted}\n${accepted}\n`, "invalidFrame"],
  [`${accepted.padEnd(2000)}\n`, "invalidFrame"],
])("the response %j is reported as %s", async (answer, reason) => {
  const messages: string[] = [];
  const server = createServer((socket) => {
    socket.once("data", (bytes) => {
      messages.push(bytes.toString());
      socket.end(answer);
    });
  });
  // The coordinator may start to listen late.
  setTimeout(() => server.listen(endpoint), 120);
  expect(await acknowledge()).toBe(reason);
  server.close();
  // The list is shared by all connections, so a second message sent after a bad answer would show
  // up here.
  expect(messages).toHaveLength(1);
  expect(messages[0]).toMatch(/\}\n$/);
  expect(JSON.parse(messages[0]!)).toMatchObject({
    healthNonce,
    runningVersion: "1.1.0",
    process: { pid: process.pid },
  });
});

test("waits for a coordinator that doesn't listen yet, unless it has already decided", async () => {
  // The timeout may occur between two attempts or during one.
  expect(await acknowledge()).toMatch(/^(timeout|connectFailed)$/);
  const result = {
    schemaVersion: 1,
    ...operation,
    completedAt: 1,
    status: "COMMITTED",
    installedVersion: target.version,
    targetProcess: { pid: process.pid, startIdentity: "boot:5" },
  };
  // Still nothing listens, so acceptance can come only from this file. Its `pid` must be that of
  // the test process.
  writeFileSync(operationPaths(userDataPath, operation.operationId).result, JSON.stringify(result));
  expect(await acknowledge()).toBe("accepted");
});

test("nothing is sent for another version, or if other users could listen", async () => {
  expect(await acknowledge("1.2.0")).toBe("runningVersionMismatch");
  // Group access to the folder is enough to refuse the endpoint, and restoring 0o700 makes it
  // acceptable again below.
  chmodSync(folder, 0o770);
  expect(await acknowledge()).toBe("endpointUnavailable");
  chmodSync(folder, 0o700);
  const choose = (named: string) => chooseHealthEndpoint("debian", named, operation.requestDigest);
  expect(await choose(endpoint)).toBe(endpoint);
  // Paths that differ from the expected form: without a random suffix, with another file name, one
  // level deeper, through `..`, and with an overlong folder name.
  const others = [
    `${HEALTH_FOLDER}/health.sock`,
    `${folder}/other.sock`,
    `${folder}/deeper/health.sock`,
    `${folder}/../${folder.slice(5)}/health.sock`,
    `${HEALTH_FOLDER}${"a".repeat(80)}/health.sock`,
  ];
  for (const path of others) expect(await choose(path), path).toBeUndefined();
  const pipe = await chooseHealthEndpoint("windows", null, "0123456789abcdef".repeat(4));
  // The pipe name contains the first 32 of the digest's 64 characters.
  expect(pipe).toBe("\\\\.\\pipe\\zorvy-updater-health-0123456789abcdef0123456789abcdef");
});

async function acknowledge(runningVersion = target.version): Promise<unknown> {
  const result = await acknowledgeHealth({
    userDataPath,
    operation: { ...operation, targetVersion: target.version },
    runningVersion,
    endpoint,
    awaitReadiness: async () => {},
  });
  return result.ok ? "accepted" : result.error.context.reason;
}
