import { resolve } from "node:path";
import { FileSystem } from "@zorvy/files";
import type { HealthLaunch, Launch } from "../UpdateManager/Updater.ts";

export interface RunArguments {
  /** The whole paths of the documents to open. */
  files: string[];
  /** "invalid" when the updater's switches make no sense together. */
  healthLaunch?: HealthLaunch | "invalid";
}

const ENDPOINT_LIMIT = 512;

/** Tells the addresses with which a browser returns from signing in from all else. They are secret: never log them. */
export function splitSignInCallbacks(commandLine: readonly string[], scheme: string) {
  const isCallback = (word: string) => word.trimStart().toLowerCase().startsWith(`${scheme}:`);
  return { callbacks: commandLine.filter(isCallback), ordinary: commandLine.filter((word) => !isCallback(word)) };
}

/**
 * Reads a command line without its program. Every word that isn't a switch names a document. The folder in which the
 * program was started makes their paths whole, for another instance may be the one that opens them.
 */
export function parseRunArguments(commandLine: readonly string[], workingFolder: string): RunArguments {
  const end = commandLine.indexOf("--");
  const switches = end < 0 ? commandLine : commandLine.slice(0, end);
  // Debuggers name the application's own folder.
  const isOwnFolder = (word: string) => word === "." && switches.includes("--inspect");
  const documents = switches.filter((word) => !isSwitch(word) && !isOwnFolder(word));
  if (end >= 0) documents.push(...commandLine.slice(end + 1));
  const files = documents.filter(Boolean).map((word) => resolve(workingFolder, word));
  return { files, healthLaunch: readHealthLaunch(switches) };
}

export function classifyLaunch({ healthLaunch }: RunArguments, supportsHealthLaunch: boolean): Launch {
  if (!healthLaunch) return { kind: "ordinary" };
  if (healthLaunch === "invalid") return { kind: "reject", reason: "invalidArguments" };
  return supportsHealthLaunch
    ? { kind: "health", launch: healthLaunch }
    : { kind: "reject", reason: "unsupportedBuild" };
}

/** Names of documents may begin with a dash, too. */
function isSwitch(word: string): boolean {
  return word.startsWith("-") && FileSystem.pathInfo(word).kind === undefined;
}

function readHealthLaunch(commandLine: readonly string[]): RunArguments["healthLaunch"] {
  const given = commandLine.flatMap((word) => {
    const found = /^--zorvy-updater-(health-endpoint|operation-id|request-digest)=(.*)$/s.exec(word);
    return found ? [[found[1]!, found[2]!] as const] : [];
  });
  if (!given.length) return;
  const values = Object.fromEntries(given);
  const {
    "health-endpoint": endpoint,
    "operation-id": operationId = "",
    "request-digest": requestDigest = "",
  } = values;
  if (!endpoint || endpoint.includes("\0") || Buffer.byteLength(endpoint) > ENDPOINT_LIMIT) return "invalid";
  if (given.length === 1) return { endpoint, operation: null };
  const namesOperation =
    /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/.test(operationId) && /^[\da-f]{64}$/.test(requestDigest);
  return given.length === 3 && namesOperation ? { endpoint, operation: { operationId, requestDigest } } : "invalid";
}
