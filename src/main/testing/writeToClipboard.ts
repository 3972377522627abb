import { spawnSync } from "node:child_process";
import { waitFor } from "./waitFor.ts";

/** Puts data of one type on the clipboard, like another program, and waits until it can be pasted. */
export async function writeToClipboard(type: string, content: string | Buffer): Promise<void> {
  const words = ["-selection", "clipboard", "-t", type];
  const isThere = () =>
    Buffer.from(content).equals(spawnSync("xclip", [...words, "-o"], { stdio: ["ignore", "pipe", "ignore"] }).stdout);
  // If the clipboard already has this content, the last check would succeed before its owner has changed. A browser
  // provides no data if that happens during a paste event.
  if (isThere()) await writeToClipboard(type, crypto.randomUUID());
  spawnSync("xclip", words, { input: content, stdio: ["pipe", "ignore", "ignore"] });
  // The program continues in the background, and may take a moment to become the owner of the clipboard.
  await waitFor(`${type} on the clipboard`, isThere);
}
