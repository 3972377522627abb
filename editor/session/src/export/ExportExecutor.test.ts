/*
 * Runs exports against an in-memory session server whose `makeExport` each test replaces to set
 * how the file comes about. Time is faked, so waits of minutes pass at once. Most tests reduce an
 * export to one string, the file's text or the error's message, and compare that; the last goes
 * through `exportDocument` to see how a deadlock ends it.
 */
import { exportService } from "@zorvy/editor-shared";
import type { TestSessionServer } from "@zorvy/session-client/testing";
import { observable, runInAction, service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { joinInMemory } from "../testing/joinInMemory.ts";
import { exportExecutor } from "./ExportExecutor.ts";
import { exportDocument } from "./exportDocument.ts";

let server: TestSessionServer;

beforeEach(async () => {
  const session = await joinInMemory();
  onTestFinished(session.leave);
  server = session.server;
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
});

const countExports = () => server.asked.filter((name) => name === "export").length;
const changeTimeline = () => runInAction(() => editingSession.store.timeline++);

/** What an export comes to within ten minutes. */
async function outcomeOfExport(): Promise<string> {
  let outcome = "nothing";
  exportExecutor.execute("PDF", {}, new AbortController().signal).then(
    async (file) => (outcome = await file.text()),
    (error) => (outcome = error.message),
  );
  // Goes on second by second, at most 600 times, and stops as soon as either callback has set the
  // outcome. An export that never settles yields “nothing”.
  for (let second = 0; second < 600 && outcome === "nothing"; second++) await vi.advanceTimersByTimeAsync(1000);
  return outcome;
}

it("fetches the file that the server makes, also when it isn't told that it is ready", async () => {
  server.makeExport = async (_, format) => new Blob([`${format} 1`]);
  expect(await outcomeOfExport()).toBe("PDF 1");
  // From here the server announces nothing, so the executor has to find out by itself that the
  // file is ready.
  server.notify = () => {};
  expect(await outcomeOfExport()).toBe("PDF 1");
});

it.each([
  ["can't be made", () => Promise.reject(new Error("No font")), "export {exportId} is not ready"],
  ["takes for ever", () => new Promise<never>(() => {}), "export {exportId} is not ready"],
])("fails when the file %s", async (_, makeExport, message) => {
  server.makeExport = makeExport;
  // The id differs with each export, so any run of characters without spaces may stand in its
  // place.
  expect(await outcomeOfExport()).toMatch(new RegExp(message.replace("{exportId}", "\\S+")));
});

it("begins again when the document takes another course meanwhile, once", async () => {
  server.makeExport = async () => {
    // The request is already counted while its file is made. The first one changes the timeline
    // and its file is dropped; the second leaves it alone and gives “attempt 2”.
    if (countExports() === 1) changeTimeline();
    return new Blob([`attempt ${countExports()}`]);
  };
  expect(await outcomeOfExport()).toBe("attempt 2");
  // Now every attempt changes the timeline and never yields a file, so the repeat fails as well.
  server.makeExport = () => new Promise(() => changeTimeline());
  expect(await outcomeOfExport()).toBe("export attempts are exhausted after timeline changes");
});

it("waits until the server has all that the user has written", async () => {
  const sync = observable({ unconfirmedSize: 1 });
  Object.assign(editingSession, { sync });
  const outcome = outcomeOfExport();
  await vi.advanceTimersByTimeAsync(5000);
  // Five seconds with unconfirmed edits bring no request at all; it may only come once the size is
  // 0.
  expect(countExports()).toBe(0);
  runInAction(() => (sync.unconfirmedSize = 0));
  expect(await outcome).toMatch("%PDF");
});

it("ends without a word when the page can't go on", async () => {
  const rendered = withResolvers<unknown>();
  service.mock(exportService, {
    execute: async (_name: string, render: (signal: AbortSignal) => Promise<Blob | undefined>) => {
      // Starts the rendering but answers at once, so `exportDocument` returns while the file is
      // still being made, and `rendered` keeps what comes of it.
      render(new AbortController().signal).then(rendered.resolve, rendered.reject);
      return false;
    },
  });
  // The file never comes, so only the deadlock can settle the race.
  server.makeExport = () => new Promise(() => {});
  await exportDocument("OOXML", {});
  await vi.advanceTimersByTimeAsync(5000);
  sessionAppStore.enterDeadlocked();
  expect(await rendered.promise).toBeUndefined();
});
