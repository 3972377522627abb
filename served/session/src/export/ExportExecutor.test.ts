/*
 * Checks exports against a session in memory, with a clock that the tests advance by hand. The
 * first tests call the executor directly and cover lost messages, failures, timeline changes and
 * unsent edits. The later ones go through `exportPdf` and `downloadDocument` and look at the file
 * that these would offer, including the fallback to the page's own copy.
 */
import { exportService } from "@zorvy/editor-shared";
import type { TestSessionServer } from "@zorvy/session-client/testing";
import { observable, runInAction, service } from "@zorvy/signals";
import { beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { joinInMemory } from "../testing/joinInMemory.ts";
import { ExportMode, exportExecutor } from "./ExportExecutor.ts";
import { downloadDocument, exportPdf } from "./exportDocument.ts";

let server: TestSessionServer;

beforeEach(async () => {
  const session = await joinInMemory();
  onTestFinished(session.leave);
  server = session.server;
  // The clock is replaced only after joining, so joining itself runs in real time.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
});

const countExports = () => server.asked.filter((name) => name === "export").length;
const changeTimeline = () => runInAction(() => editingSession.store.timeline++);

/** Runs an export for at most ten minutes. Returns the contents of the file, or the error's message. */
async function outcomeOfExport(): Promise<string> {
  // This marker ends up as the result if the export doesn't settle, so a hanging export fails an
  // expectation instead of blocking the test.
  let outcome = "nothing";
  // The promise isn't awaited, because its timers only fire while the loop below advances the
  // clock.
  exportExecutor.execute("PDF", {}, new AbortController().signal, ExportMode.Inline).then(
    async (file) => (outcome = await file.text()),
    (error) => (outcome = error.message),
  );
  for (let second = 0; second < 600 && outcome === "nothing"; second++) await vi.advanceTimersByTimeAsync(1000);
  return outcome;
}

it("an exported file is downloaded even if the message that it is ready is lost", async () => {
  server.makeExport = async (_, format) => new Blob([`${format} 1`]);
  expect(await outcomeOfExport()).toBe("PDF 1");
  // With the notification gone, only polling can find the file, first after 5 seconds.
  server.notify = () => {};
  expect(await outcomeOfExport()).toBe("PDF 1");
});

it.each([
  ["can't be created", () => Promise.reject(new Error("No font")), "export {exportId} is not ready"],
  ["is never ready", () => new Promise<never>(() => {}), "export {exportId} is not ready"],
])("an export fails if its file %s", async (_, makeExport, message) => {
  server.makeExport = makeExport;
  // The pattern accepts any text without spaces in place of the id, including the unfilled
  // placeholder.
  expect(await outcomeOfExport()).toMatch(new RegExp(message.replace("{exportId}", "\\S+")));
});

it("an export is repeated once if the document's timeline changes", async () => {
  server.makeExport = async () => {
    // The count is 1 only during the first attempt, so the timeline changes once and the second
    // attempt delivers its file.
    if (countExports() === 1) changeTimeline();
    return new Blob([`attempt ${countExports()}`]);
  };
  expect(await outcomeOfExport()).toBe("attempt 2");
  // Each request changes the timeline and never finishes, which uses up both attempts.
  server.makeExport = () => new Promise(() => changeTimeline());
  expect(await outcomeOfExport()).toBe("export attempts are exhausted after timeline changes");
  // A deadlock ends the export at the first timeline change, without a second attempt.
  sessionAppStore.enterDeadlocked();
  expect(await outcomeOfExport()).toBe("export {exportId} is interrupted by deadlock after timeline change");
});

it("an export waits until the server has all edits of the user", async () => {
  // The object has to be observable, or the waiting export wouldn't notice that the size drops to
  // 0. The 5 seconds below stay under the 30 that sending may take.
  const sync = observable({ unconfirmedSize: 1 });
  Object.assign(editingSession, { sync });
  const outcome = outcomeOfExport();
  await vi.advanceTimersByTimeAsync(5000);
  expect(countExports()).toBe(0);
  runInAction(() => (sync.unconfirmedSize = 0));
  expect(await outcome).toMatch("%PDF");
});

describe("the exported file", () => {
  // The mock keeps the promise of the file here and returns at once, so a test can advance the
  // clock or end the session while the file is being made.
  let made: Promise<Blob | undefined>;

  beforeEach(() => {
    service.mock(exportService, {
      execute: async (_name: string, make: (signal: AbortSignal) => Promise<Blob | undefined>) => {
        made = make(new AbortController().signal);
        return false;
      },
    });
  });

  it("is undefined if the web page loses its session before it is ready", async () => {
    server.makeExport = () => new Promise(() => {});
    await exportPdf({});
    await vi.advanceTimersByTimeAsync(5000);
    sessionAppStore.enterDeadlocked();
    expect(await made).toBeUndefined();
  });

  // The seconds follow the path to the fallback. A lost session skips the export and a refused
  // edit ends the wait at once, so 1 is enough. A failed export is known by the first poll at 5
  // seconds, and edits that are never confirmed take the full 30.
  it.each([
    ["can't create it", 10],
    ["has lost the session", 1],
    ["doesn't take all edits", 40],
    ["refuses an edit", 1],
  ])("is a copy of the document in the web page if the server %s (after %s s)", async (why, seconds) => {
    server.makeExport = () => Promise.reject(new Error("No snapshot"));
    // Returns what was uploaded under the token, so "mine" proves that the file comes from the
    // page's copy.
    server.handlers.downloadSnapshotRecovery = ({ query }) =>
      new Response(String(server.copies.get(String(query.uploadToken))!.files["chunk0.json"]));
    if (why === "has lost the session") sessionAppStore.enterDeadlocked();
    const isRefused = why === "refuses an edit";
    if (isRefused || why === "doesn't take all edits") {
      Object.assign(editingSession, { sync: { unconfirmedSize: 1, isRefused } });
    }
    editingSession.store.resourceType = "SPREADSHEET";
    await downloadDocument(async () => ({ files: { "chunk0.json": "mine" }, assets: [] }));
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    expect(await (await made)!.text()).toBe("mine");
    expect([...server.copies.values()]).toMatchObject([{ resourceType: "SPREADSHEET" }]);
  });
});
