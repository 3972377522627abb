import { resolve } from "node:path";
import { FileSystem } from "@zorvy/files";
import type { HealthLaunch, UpdaterLaunch } from "../UpdateManager/Updater.ts";

export interface RunArguments {
  /** The absolute paths of the documents to open. */
  files: string[];
  /** "invalid" if the updater's switches are inconsistent. */
  healthLaunch?: HealthLaunch | "invalid";
}

const ENDPOINT_LIMIT = 512;

/** Separates the addresses with which a browser returns from signing in. They are secret: never log them. */
export function splitSignInCallbacks(commandLine: readonly string[], scheme: string) {
  const isCallback = (word: string) => word.trimStart().toLowerCase().startsWith(`${scheme}:`);
  return { callbacks: commandLine.filter(isCallback), ordinary: commandLine.filter((word) => !isCallback(word)) };
}

/**
 * Parses a command line without the program's name. Every argument that isn't a switch is the path of a document,
 * relative to the working folder. Paths are made absolute, because another instance may open them.
 */
export function parseRunArguments(commandLine: readonly string[], workingFolder: string): RunArguments {
  const end = commandLine.indexOf("--");
  const switches = end < 0 ? commandLine : commandLine.slice(0, end);
  // Debuggers pass the application's own folder.
  const isOwnFolder = (word: string) => word === "." && switches.includes("--inspect");
  const documents = switches.filter((word) => !isSwitch(word) && !isOwnFolder(word));
  if (end >= 0) documents.push(...commandLine.slice(end + 1));
  const files = documents.filter(Boolean).map((word) => resolve(workingFolder, word));
  return { files, healthLaunch: readHealthLaunch(switches) };
}

export function classifyLaunch({ healthLaunch }: RunArguments, supportsHealthLaunch: boolean): UpdaterLaunch {
  if (!healthLaunch) return { kind: "ordinary" };
  if (healthLaunch === "invalid") return { kind: "reject", reason: "invalidArguments" };
  return supportsHealthLaunch
    ? { kind: "health", launch: healthLaunch }
    : { kind: "reject", reason: "unsupportedBuild" };
}

/** Document names may also begin with a dash. */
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
