import { spawnSync } from "node:child_process";
import { waitFor } from "./waitFor.ts";

/** Puts something of one type on the clipboard, as another program does, and waits until it can be pasted. */
export async function offerToPaste(type: string, content: string | Buffer): Promise<void> {
  const words = ["-selection", "clipboard", "-t", type];
  spawnSync("xclip", words, { input: content, stdio: ["pipe", "ignore", "ignore"] });
  // It goes on in the background, and may only own the clipboard a moment later.
  await waitFor(`${type} on the clipboard`, () =>
    Buffer.from(content).equals(spawnSync("xclip", [...words, "-o"], { stdio: ["ignore", "pipe", "ignore"] }).stdout),
  );
}
