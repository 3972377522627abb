/*
 * Checks how `sessionMode.change` ends when the server's direct answer doesn't confirm editing.
 * Each case joins an in-memory session, changes the polled status after 1.5 s of fake time, and
 * compares the outcome together with the seconds it took.
 */
import { service } from "@zorvy/signals";
import { expect, it, onTestFinished, vi } from "vitest";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { joinInMemory } from "../testing/joinInMemory.ts";
import { sessionMode } from "./SessionMode.ts";

const VIEWING = { mode: "WOPI_VIEW" };
/**
 * Never settles, so only the 30 s signal ends the request. One poll still follows, which finds the
 * editable status.
 */
const noAnswer = () => new Promise(() => {});

it.each<[string, () => unknown, object, string]>([
  ["confirms the switch only in the status", () => VIEWING, { mode: "WOPI_EDIT" }, "done after 2 s"],
  ["doesn't respond", noAnswer, { mode: "WOPI_EDIT" }, "done after 30 s"],
  [
    "reports a failure in the status",
    () => VIEWING,
    { ...VIEWING, reason: "SWITCH_MODE_FAILED" },
    "SWITCH_MODE_FAILED after 2 s",
  ],
  ["ignores the request", () => VIEWING, VIEWING, "The session has not become editable after 30 s"],
])("switching to editing waits for the session's status if the server %s", async (_, changeMode, later, expected) => {
  const { server, leave } = await joinInMemory();
  vi.stubGlobal("location", {});
  vi.useFakeTimers();
  onTestFinished(() => {
    leave();
    service.destroy();
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  // Ties the time limit to the fake clock through the faked `setTimeout`.
  vi.spyOn(AbortSignal, "timeout").mockImplementation((delay) => {
    const controller = new AbortController();
    setTimeout(() => controller.abort(), delay);
    return controller.signal;
  });
  service.mock(staticSettingsStore, { values: {} } as object);
  let info: object = VIEWING;
  server.handlers.changeMode = changeMode;
  server.handlers.pollStatusSync = () => ({ info: { timeline: 1, ...info } });
  // Falls between two polls: the one at 1 s still sees viewing, the one at 2 s sees `later`.
  setTimeout(() => (info = later), 1500);

  let outcome = "";
  sessionMode.change("Edit").then(
    () => (outcome = "done"),
    (error) => (outcome = error.message),
  );
  let seconds = 0;
  // The bound of 60 s turns a switch that never settles into a failed comparison instead of an
  // endless loop.
  for (; !outcome && seconds < 60; seconds++) await vi.advanceTimersByTimeAsync(1000);
  expect(`${outcome} after ${seconds} s`).toBe(expected);
});
