import { execFile } from "node:child_process";
import { promisify } from "node:util";
import type { InstallerKind } from "../values.ts";

const run = promisify(execFile);

/** How each system tells what it has installed. */
const QUERIES: Partial<Record<InstallerKind, readonly [program: string, ...words: string[]]>> = {
  // A package whose triggers wait is whole.
  // biome-ignore lint/suspicious/noTemplateCurlyInString: dpkg-query fills it in.
  deb: ["dpkg-query", "--show", "--showformat=${db:Status-Status} ${db:Status-Eflag} ${Version}\n"],
  rpm: ["rpm", "--query", "--queryformat=installed ok %{VERSION}\n"],
};
const WHOLE = /^(?:installed|triggers-awaited|triggers-pending) ok (\S+)\n$/;

/**
 * The version of a package that is wholly installed. Nothing when there is none, or when an installation was broken
 * off. Throws when the system can't be asked.
 */
export async function readInstalledVersion(kind: InstallerKind, packageName: string): Promise<string | undefined> {
  const query = QUERIES[kind];
  if (!query) throw new Error(`Nobody knows what was installed as ${kind}`);
  const [program, ...words] = query;
  const env = { ...process.env, LC_ALL: "C" };
  const answer = await run(program, [...words, packageName], { env }).catch((error) => {
    // The program has run, and knows no such package.
    if (typeof error.code === "number") return { stdout: "" };
    throw error;
  });
  return WHOLE.exec(answer.stdout)?.[1];
}
