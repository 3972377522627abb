import { basename } from "node:path";
import { PackagePartNotFoundError } from "@zorvy/core-contracts";

/**
 * Prints why random commands have failed in a document, and the command that repeats them. `check` contains the name of
 * the check and its other arguments.
 */
export function reportFailure(name: string, error: unknown, check: readonly string[]): void {
  const { message, cause = error } = error as Error;
  if (cause instanceof PackagePartNotFoundError) throw cause;
  const again = `SEED=${process.env.SEED ?? 0} npm run corpus -- ${[...check, basename(name, ".docx")].join(" ")}`;
  console.log(`FAILED   ${name}: ${(cause as Error).stack}\n  ${message}\n  Repeat it with: ${again}`);
  process.exitCode = 1;
}
