/*
 * Runs the coordinator with fake steps that write to one log, mostly with the phase they ran in,
 * so the log shows both the order of the steps and the state around them. The fake `quit` calls
 * `beforeQuit` again, as ending the real application does, and logs whether that attempt was held
 * back. Tests replace `closeAllWindows` to play the user's answer, and poll because the steps go
 * on after `request` returns.
 */
import { logger, service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { appSession } from "../appSession.ts";
import { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";
import { QuitCoordinator } from "./QuitCoordinator.ts";

const idle = { intent: undefined, phase: "idle" };
let log: string[];
let closeAllWindows: () => Promise<boolean>;
let coordinator: QuitCoordinator;
beforeEach(() => {
  log = [];
  closeAllWindows = async () => true;
  const step = (name: string, answer: () => Promise<boolean>) => () => {
    log.push(`${name} in ${appSession.quit.phase}`);
    return answer();
  };
  coordinator = new QuitCoordinator({
    prepareUpdate: step("prepare", async () => true),
    writeRecoveryCopies: async () => {
      log.push("copy");
      // Lets pending promises run between the two entries, so "close" would come before "copied"
      // if the coordinator didn't wait for the copies.
      await new Promise(setImmediate);
      log.push("copied");
    },
    closeAllWindows: step("close", () => closeAllWindows()),
    finishUpdate: step("finish", async () => true),
    persist: async () => {
      // Fails in every test, so each quit that gets this far logs a warning and must still end.
      throw new Error("disk");
    },
    resume: () => log.push("resume"),
    quit() {
      const prevent = vi.fn();
      coordinator.beforeQuit({ prevent });
      log.push(prevent.mock.calls.length ? "held back" : "ended");
    },
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  // A finished quit leaves the phase at "ready-to-quit", in which `request` would return `false`
  // in the next test.
  service.destroy(appSession);
});

test("the application ends when all documents are resolved, even if settings can't be written", async () => {
  const warning = vi.spyOn(logger, "warn").mockImplementation(() => {});
  expect(coordinator.request("normal")).toBe(true);
  expect(coordinator.request("normal")).toBe(false);
  await expect.poll(() => log).toContain("ended");
  // "prepare" comes before "held back" because `beforeQuit` starts the first step synchronously,
  // before the fake `quit` looks at `prevent`.
  expect(log).toEqual([
    "prepare in requested",
    "held back",
    "close in resolving-documents",
    "finish in cancelling-update-check",
    "ended",
  ]);
  expect(warning).toHaveBeenCalledOnce();
});

test("at the end of the session, recovery copies are written before the user is asked anything", async () => {
  vi.spyOn(logger, "warn").mockImplementation(() => {});
  coordinator.endSession();
  await expect.poll(() => log.at(-1)).toBe("ended");
  expect(log.filter((line) => /^(cop|close)/.test(line))).toEqual(["copy", "copied", "close in resolving-documents"]);
});

test("if the session ends during a quit that the user then refuses, the user is asked again", async () => {
  vi.spyOn(logger, "warn").mockImplementation(() => {});
  const answer = withResolvers<boolean>();
  closeAllWindows = () => answer.promise;
  coordinator.request("normal");
  await expect.poll(() => log).toContain("close in resolving-documents");
  coordinator.endSession();
  // The step reads this variable when it is called, so the first run keeps the pending answer, and
  // only the run that `endSession` has queued behind it gets `true`.
  closeAllWindows = async () => true;
  answer.resolve(false);
  await expect.poll(() => log.at(-1)).toBe("ended");
});

test("a window that stays open keeps the application running, and a second quit asks again", async () => {
  vi.spyOn(logger, "error").mockImplementation(() => {});
  vi.spyOn(logger, "warn").mockImplementation(() => {});
  // A refusal, a failure and a consent. The first two both return to idle and call `resume`, as
  // the intent is "update", but only the failure is shown as feedback.
  const answers = [async () => false, () => Promise.reject(new Error("broken")), async () => true];
  for (const [index, answer] of answers.entries()) {
    closeAllWindows = answer;
    expect(coordinator.request("update")).toBe(true);
    if (index < 2) await expect.poll(() => appSession.quit).toEqual(idle);
  }
  await expect.poll(() => log.at(-1)).toBe("ended");
  expect(updateFeedback.snapshot.outcome).toMatchObject({ kind: "failed" });
  expect(log.filter((line) => line === "close in resolving-documents")).toHaveLength(3);
  expect(log.filter((line) => line === "resume")).toHaveLength(2);
});
