import { spawn } from "node:child_process";
import { platformFlags } from "@zorvy/utils";

const TIME_LIMIT_MS = 5000;

/**
 * Gives a file the access list and the extended attributes of another one, such as tags, as far as the volume takes them.
 * Node.js knows neither. Both files keep their contents. Settles also where there is no such program.
 */
export function copyAttributes(from: string, to: string): Promise<void> {
  if (!platformFlags.isLinux) return Promise.resolve();
  return new Promise((resolve) => {
    const words = ["--attributes-only", "--preserve=mode,xattr", "--", from, to];
    const program = spawn("cp", words, { stdio: "ignore", timeout: TIME_LIMIT_MS });
    program.on("error", () => resolve());
    program.on("exit", () => resolve());
  });
}
