import { execFile } from "node:child_process";
import { promisify } from "node:util";

/**
 * Returns the ids of the windows on the display that `xdotool search` finds with these arguments, including windows of
 * other programs.
 */
export async function findWindows(words: readonly string[], env = process.env): Promise<string[]> {
  for (;;) {
    try {
      const { stdout } = await promisify(execFile)("xdotool", ["search", ...words], { env });
      return stdout.split("\n").filter(Boolean);
    } catch (error) {
      // A search also fails if any window closes while it runs. Without a match, it prints no error.
      if (!(error as { stderr?: string }).stderr?.includes("X Error")) return [];
    }
  }
}
