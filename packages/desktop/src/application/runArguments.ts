import { resolve } from "node:path";
import type { HealthLaunch, Launch } from "../UpdateManager/Updater.ts";

export interface RunArguments {
  /** The whole path of the document to open. */
  file?: string;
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
 * Reads a command line without its program. The last word that isn't a switch names the document. The folder in which the
 * program was started makes its path whole, for another instance may be the one that opens it.
 */
export function parseRunArguments(commandLine: readonly string[], workingFolder: string): RunArguments {
  const file = commandLine.findLast((word) => word && !word.startsWith("-"));
  // Debuggers name the application's own folder.
  const isDocument = file && !(file === "." && commandLine.includes("--inspect"));
  return { file: isDocument ? resolve(workingFolder, file) : undefined, healthLaunch: readHealthLaunch(commandLine) };
}

export function classifyLaunch({ healthLaunch }: RunArguments, supportsHealthLaunch: boolean): Launch {
  if (!healthLaunch) return { kind: "ordinary" };
  if (healthLaunch === "invalid") return { kind: "reject", reason: "invalidArguments" };
  return supportsHealthLaunch
    ? { kind: "health", launch: healthLaunch }
    : { kind: "reject", reason: "unsupportedBuild" };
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
