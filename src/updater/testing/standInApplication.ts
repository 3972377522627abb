/**
 * The fake application in the test packages. It logs its starts in its user's home folder, and answers the coordinator
 * as specified in the file "behaviour" of its package.
 */
import { execFileSync, spawn } from "node:child_process";
import { appendFileSync, existsSync, readdirSync, readFileSync } from "node:fs";
import { connect } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { product } from "@zorvy/constants";
import { type HealthAcknowledgement, operationPaths } from "@zorvy/updater";
import { acknowledgeHealth, environmentWithDocuments, readCoordinatorInspection } from "@zorvy/updater/testing";
import { unwrap } from "@zorvy/utils";

const home = `/opt/${product.installerName}`;
const userDataPath = join(homedir(), "data");
const readOwn = (name: string) => readFileSync(join(home, name), "utf8");
const version = readOwn("version");

/** The documents to open. */
const documents = process.argv.slice(2).filter((word) => !word.startsWith("-"));
// `note` is called after success and failure, so a start that throws leaves a line as well, which
// tests see as a wrong outcome.
void main().then(note, (error) => note(`failed with ${error}`));

function note(outcome: string): void {
  appendFileSync(join(homedir(), "starts.log"), `${version} ${outcome}\n`);
}

async function main(): Promise<string> {
  const switches = process.argv.slice(2).filter((word) => word.startsWith("-"));
  // The values count by position, not by name: three switches of the form `--name=value` give
  // endpoint, operation and digest. Without switches, the endpoint is undefined and this is an
  // ordinary start.
  const [endpoint, operationId, requestDigest] = switches.map((word) => word.split("=")[1]!);
  return endpoint ? introduceItself(endpoint, operationId!, requestDigest!) : startOrdinarily();
}

async function introduceItself(endpoint: string, operationId: string, requestDigest: string): Promise<string> {
  switch (readOwn("behaviour")) {
    case "crashes":
      // Setting the exit code instead of exiting at once lets `note` write its line first.
      process.exitCode = 1;
      return "crashes";
    case "hangs":
      // Like the browser, this process would continue to run.
      spawn("sleep", ["1000"], { stdio: "ignore" });
      return "hangs";
    case "lies":
      connect(endpoint).end(`${JSON.stringify(withWrongNonce(operationId))}\n`);
      spawn("sleep", ["1000"], { stdio: "ignore" });
      return "lies";
  }
  const acknowledged = await acknowledgeHealth({
    userDataPath,
    operation: { operationId, requestDigest, targetVersion: version },
    runningVersion: version,
    endpoint,
    awaitReadiness: async () => {},
  });
  return acknowledged.ok ? ["stays", ...documents].join(" ") : "isn't wanted";
}

/**
 * The operation and version are right, and the nonce has the usual length: 32 random bytes make 64
 * hexadecimal digits.
 */
function withWrongNonce(operationId: string): HealthAcknowledgement {
  const own = { pid: process.pid, startIdentity: "self" };
  return { schemaVersion: 1, operationId, healthNonce: "0".repeat(64), runningVersion: version, process: own };
}

/** Ends if an update is unfinished, because the coordinator is responsible then. */
function startOrdinarily(): string {
  const operations = join(userDataPath, "updater/operations");
  for (const operationId of existsSync(operations) ? readdirSync(operations) : []) {
    if (operationId.includes("abandoned")) continue;
    const { result, request } = operationPaths(userDataPath, operationId);
    if (existsSync(result)) continue;
    // `sha256sum` prints the digest as 64 digits before the file name. This start isn't told the
    // digest, so it calculates it from the stored request.
    const requestDigest = execFileSync("sha256sum", [request], { encoding: "utf8" }).slice(0, 64);
    const coordinator = join(homedir(), "update-coordinator");
    const words = [userDataPath, operationId, requestDigest];
    const answer = execFileSync(process.execPath, [coordinator, "inspect-operation", ...words]);
    const { status } = unwrap(readCoordinatorInspection(answer), (error) => error);
    if (status === "COMPLETED") continue;
    if (status === "RESUMABLE") {
      const env = environmentWithDocuments(process.argv.slice(2));
      // The coordinator must outlive this process, which ends right afterwards: hence `detached`,
      // no shared streams, and `unref`. Without a readiness switch, it waits for its starter to
      // end and then resumes the operation.
      spawn(process.execPath, [coordinator, ...words], { env, detached: true, stdio: "ignore" }).unref();
    }
    // `TestUpdate.openDocument` stops waiting when it reads "leaves" and tries again, whereas
    // after "resumes" it keeps watching for the start that opens the document.
    return status === "LIVE" ? "leaves" : "resumes";
  }
  return ["opens", ...documents].join(" ");
}
