import { resolve } from "node:path";

/**
 * The document that a command line names: the last argument that isn't a switch. The folder in which the program was
 * started makes its path whole, for another instance may be the one that opens it.
 */
export function fileToOpen(commandLine: readonly string[], workingFolder: string): string | undefined {
  const file = commandLine.findLast((argument) => argument && !argument.startsWith("-"));
  return file && resolve(workingFolder, file);
}
