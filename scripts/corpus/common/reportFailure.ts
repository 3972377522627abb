import { basename } from "node:path";
import { PackagePartNotFoundError } from "@zorvy/core-contracts";

/**
 * Prints why random commands failed in a document, and the command that repeats them: `check` is the name of the check
 * with its other arguments.
 */
export function reportFailure(name: string, error: unknown, check: readonly string[]): void {
  const { message, cause = error } = error as Error;
  if (cause instanceof PackagePartNotFoundError) throw cause;
  const again = `SEED=${process.env.SEED ?? 0} npm run corpus -- ${[...check, basename(name, ".docx")].join(" ")}`;
  console.log(`FAILED   ${name}: ${(cause as Error).stack}\n  ${message}\n  Repeat it with: ${again}`);
  process.exitCode = 1;
}
