import { existsSync } from "node:fs";
import { resolve } from "node:path";

const VARIABLE = "ZORVY_REQUESTED_DOCUMENT";

/** Variables by which a coordinator learns what the user wanted to open with a start that has only led to it. */
export function keepRequestedDocument(commandLine: readonly string[]): NodeJS.ProcessEnv {
  const document = commandLine.findLast((word) => word && !word.startsWith("-") && existsSync(word));
  return { ...process.env, [VARIABLE]: document && resolve(document) };
}

/** What the version that is started in the end opens, and its variables. A later update must not open it again. */
export function takeRequestedDocument(): { words: string[]; env: NodeJS.ProcessEnv } {
  const { [VARIABLE]: document, ...env } = process.env;
  return { words: document ? [document] : [], env };
}
