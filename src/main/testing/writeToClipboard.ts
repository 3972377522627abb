import { spawnSync } from "node:child_process";
import { waitFor } from "./waitFor.ts";

/** Puts data of one type on the clipboard, like another program, and waits until it can be pasted. */
export async function writeToClipboard(type: string, content: string | Buffer): Promise<void> {
  const words = ["-selection", "clipboard", "-t", type];
  spawnSync("xclip", words, { input: content, stdio: ["pipe", "ignore", "ignore"] });
  // The program continues in the background, and may take a moment to become the owner of the clipboard.
  await waitFor(`${type} on the clipboard`, () =>
    Buffer.from(content).equals(spawnSync("xclip", [...words, "-o"], { stdio: ["ignore", "pipe", "ignore"] }).stdout),
  );
}
