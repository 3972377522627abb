import { existsSync } from "node:fs";
import { resolve } from "node:path";

/** Contains one path per line. */
const VARIABLE = "ZORVY_REQUESTED_DOCUMENT";

/**
 * Returns the environment for a coordinator. It contains the documents on the command line of a launch that only
 * resumes an update, so that they can be opened afterwards.
 */
export function environmentWithDocuments(commandLine: readonly string[]): NodeJS.ProcessEnv {
  const documents = commandLine.filter((word) => word && existsSync(word)).map((word) => resolve(word));
  return { ...process.env, [VARIABLE]: documents.join("\n") };
}

/**
 * Returns the documents that the updated application must open, and the environment without them, so that a later
 * update doesn't open them again.
 */
export function takeRequestedDocuments(): { words: string[]; env: NodeJS.ProcessEnv } {
  const { [VARIABLE]: documents = "", ...env } = process.env;
  return { words: documents.split("\n").filter(Boolean), env };
}
