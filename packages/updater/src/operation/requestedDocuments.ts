import { existsSync } from "node:fs";
import { resolve } from "node:path";

/** Holds a path in each line. */
const VARIABLE = "ZORVY_REQUESTED_DOCUMENT";

/** Variables by which a coordinator learns what the user wanted to open with a start that has only led to it. */
export function keepRequestedDocuments(commandLine: readonly string[]): NodeJS.ProcessEnv {
  const documents = commandLine.filter((word) => word && existsSync(word)).map((word) => resolve(word));
  return { ...process.env, [VARIABLE]: documents.join("\n") };
}

/** What the version that is started in the end opens, and its variables. A later update must not open it again. */
export function takeRequestedDocuments(): { words: string[]; env: NodeJS.ProcessEnv } {
  const { [VARIABLE]: documents = "", ...env } = process.env;
  return { words: documents.split("\n").filter(Boolean), env };
}
