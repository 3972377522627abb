import { join } from "node:path";
import { build } from "esbuild";
import { temporaryFolder } from "./temporaryFolder.ts";

/** Builds a script for a separate process. Its imports are resolved relative to `resolveDir`. Returns its path. */
export async function buildProgram(contents: string, resolveDir: string): Promise<string> {
  const outfile = join(temporaryFolder(), "program.cjs");
  const stdin = { contents, resolveDir };
  await build({ stdin, outfile, bundle: true, platform: "node", target: "node20", logLevel: "error" });
  return outfile;
}
