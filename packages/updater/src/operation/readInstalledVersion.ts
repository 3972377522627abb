import { execFile } from "node:child_process";
import { promisify } from "node:util";
import type { InstallerKind } from "../values.ts";

const run = promisify(execFile);

/** The commands that return the installed version of a package. */
const QUERIES: Partial<Record<InstallerKind, readonly [program: string, ...words: string[]]>> = {
  // A package with pending triggers is completely installed.
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the placeholders are for dpkg-query.
  deb: ["dpkg-query", "--show", "--showformat=${db:Status-Status} ${db:Status-Eflag} ${Version}\n"],
  rpm: ["rpm", "--query", "--queryformat=installed ok %{VERSION}\n"],
};
const WHOLE = /^(?:installed|triggers-awaited|triggers-pending) ok (\S+)\n$/;

/**
 * Returns the version of a completely installed package. Returns `undefined` if it isn't installed, or if the
 * installation was interrupted. Throws if the package manager can't be run.
 */
export async function readInstalledVersion(kind: InstallerKind, packageName: string): Promise<string | undefined> {
  const query = QUERIES[kind];
  if (!query) throw new Error(`Nobody knows what was installed as ${kind}`);
  const [program, ...words] = query;
  const env = { ...process.env, LC_ALL: "C" };
  const answer = await run(program, [...words, packageName], { env }).catch((error) => {
    // The package manager has run and doesn't know the package.
    if (typeof error.code === "number") return { stdout: "" };
    throw error;
  });
  return WHOLE.exec(answer.stdout)?.[1];
}
