/*
 * Tests the log reader and the resets of `DesktopDiagnostics` against a mocked main process. Each
 * test queues the answers it needs and then moves the fake clock, which runs pending promises and
 * ends the reader's pauses.
 */
import type { CapturedLogEntry, DevtoolsChannels, Diagnostics } from "@zorvy/desktop-ipc/devtools";
import { err, ok } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DesktopDiagnostics } from "./DesktopDiagnostics.ts";

const lines = (from: number, to: number): CapturedLogEntry[] =>
  Array.from({ length: to - from + 1 }, (_, index) => ({
    sequence: from + index,
    timestamp: "",
    level: "info",
    source: "main",
    text: "",
  }));
const read = (entries: CapturedLogEntry[], changes: Partial<Diagnostics> = {}) =>
  ok({ generation: 0, cursor: entries.at(-1)?.sequence ?? 0, dropped: 0, metrics: null, entries, ...changes });

const main = {
  ReadDiagnostics: { ask: vi.fn() },
  ClearDiagnostics: { ask: vi.fn() },
  GetDesktopStatus: { ask: vi.fn() },
  MaintainDesktop: { ask: vi.fn() },
};
let diagnostics: DesktopDiagnostics;
/**
 * Equals the reader's pause between two requests, so one call leads to one further read.
 */
const nextRead = () => vi.advanceTimersByTimeAsync(250);

beforeEach(() => {
  vi.useFakeTimers();
  // Starting the log also asks for the status. Without an answer here the mock would return
  // `undefined`, which has no `catch` for `settle` to call.
  main.GetDesktopStatus.ask.mockResolvedValue(err("unavailable"));
  diagnostics = new DesktopDiagnostics(main as unknown as DevtoolsChannels);
});
afterEach(() => {
  diagnostics.destroy();
  vi.useRealTimers();
  vi.resetAllMocks();
});

test("the log has a maximum length, can be cleared, and shows why it has stopped", async () => {
  main.ReadDiagnostics.ask.mockResolvedValueOnce(read(lines(1, 400), { dropped: 2 }));
  diagnostics.runInit();
  await vi.advanceTimersByTimeAsync(0);
  main.ReadDiagnostics.ask.mockResolvedValueOnce(read(lines(404, 600), { dropped: 3 }));
  await nextRead();
  expect(main.ReadDiagnostics.ask).toHaveBeenLastCalledWith(400);
  expect(diagnostics).toMatchObject({ dropped: 5, entries: { length: 500 } });
  expect(diagnostics.entries.at(-1)!.sequence).toBe(600);

  let answerLate = (_: unknown) => {};
  main.ReadDiagnostics.ask.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)));
  await nextRead();
  main.ClearDiagnostics.ask.mockResolvedValue(read([], { generation: 1, cursor: 600 }));
  void diagnostics.clear();
  await vi.advanceTimersByTimeAsync(0);
  answerLate(read(lines(601, 602)));
  await vi.advanceTimersByTimeAsync(0);
  expect(diagnostics).toMatchObject({ dropped: 0, entries: [] });

  main.ReadDiagnostics.ask.mockRejectedValueOnce(new Error("closed"));
  await nextRead();
  expect(diagnostics.error).toBe("Связь с логами main потеряна.");
  // A lost connection ends the loop, so another pause must bring no further request.
  const { length } = main.ReadDiagnostics.ask.mock.calls;
  await nextRead();
  expect(main.ReadDiagnostics.ask).toHaveBeenCalledTimes(length);
});

// The last column is the number of status requests: only a finished reset asks for the status
// again. The answers are functions, so that the rejected promise is created when it is asked for
// and not while the table is built.
test.each([
  [async () => ok("cancelled"), "Сброс отменён.", 0],
  [async () => ok("done"), "Сброс выполнен.", 1],
  [async () => err("no room"), "Не удалось выполнить сброс.", 0],
  [() => Promise.reject(new Error("closed")), "Связь с main потеряна при сбросе.", 0],
])("a reset shows its result: %o", async (answer, message, inspections) => {
  main.GetDesktopStatus.ask.mockResolvedValue(ok({}));
  main.MaintainDesktop.ask.mockImplementation(answer);
  await diagnostics.maintain("reset-intro");
  expect(diagnostics).toMatchObject({ maintenanceMessage: message, isBusy: false });
  expect(main.GetDesktopStatus.ask).toHaveBeenCalledTimes(inspections);
});
