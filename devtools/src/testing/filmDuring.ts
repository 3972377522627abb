import type { DrivenWindow } from "@zorvy/main/testing";

/**
 * Films a window while a script runs in its page, even if that is stuck. The script returns when the film is to end, as
 * `Date.now()` has it. The frames are PNG files in base64.
 */
export async function filmDuring(window: DrivenWindow, script: string): Promise<string[]> {
  const session = await window.session();
  const frames: { data: string; at: number }[] = [];
  session.on("Page.screencastFrame", ({ data, metadata, sessionId }) => {
    frames.push({ data, at: metadata.timestamp! * 1000 });
    void session.ask("Page.screencastFrameAck", { sessionId });
  });
  await session.ask("Page.startScreencast", { format: "png" });
  const end = await window.evaluate<number>(script);
  await session.ask("Page.stopScreencast");
  return frames.filter(({ at }) => at < end).map(({ data }) => data);
}
