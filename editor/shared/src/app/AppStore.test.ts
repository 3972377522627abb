/*
 * Checks the state of the editor on separate `AppStore` instances, without the shared service. The
 * tests follow a document from loading to a deadlock: the order of the phases, the reasons for
 * being read-only, and what remains possible after a failure. Many expectations list several calls
 * in one array, which rely on evaluation from left to right.
 */
import { expect, test } from "vitest";
import { AppLoadingState, AppStore, DeadlockReason } from "./AppStore.ts";

test("an editor goes through its lifecycle phases in order, and only once", () => {
  const store = new AppStore();
  expect([store.finishSync(), store.cannotBeSaved]).toEqual([false, true]);
  // The second `finishLocked` fails because the phase is already "sync", which in turn lets
  // `finishSync` succeed.
  expect([store.finishLocked(), store.finishLocked(), store.finishSync()]).toEqual([true, false, true]);
  expect([store.finishActualize(), store.isInitializing, store.cannotBeSaved]).toEqual([true, false, false]);
  expect([store.enterDeadlocked(), store.enterDeadlocked(), store.cannotBeSaved]).toEqual([true, false, true]);
});

test("a document can be edited if there is no reason against it", () => {
  const store = new AppStore();
  expect(store.readonlyDependencies).toEqual(["document-not-loaded"]);
  store.appLoadingState = AppLoadingState.Complete;
  expect(store.ensureEditing()).toBe(true);

  const takeBack = store.registerReadonlyDependency("lock", () => true);
  expect(() => store.registerReadonlyDependency("lock", () => true)).toThrow("already registered");
  takeBack();
  store.registerReadonlyDependency("lock", () => true);
  // The first function is called again after "lock" was registered anew. It must not remove the
  // new reason, whose `holds` is a different function.
  takeBack();
  store.appMode = "View";
  expect([store.ensureEditing(), store.readonlyDependencies]).toEqual([false, ["view-mode", "lock"]]);
});

test("a document that can't be merged any more can still be copied and saved", () => {
  const store = new AppStore();
  const told: string[] = [];
  store.onEditingDenied(() => told.push(store.readonlyExplanation!));
  store.finishLocked();
  // Must precede the deadlock: an inconsistent document counts as stopped unless it is loaded.
  store.appLoadingState = AppLoadingState.Complete;
  store.enterDeadlocked(DeadlockReason.INCONSISTENCY);
  // Two notices: one from `enterDeadlocked`, because the editor isn't stopped, and one from
  // `ensureEditing`.
  expect([store.isStopped, store.cannotBeSaved, store.ensureEditing(), told.length]).toEqual([false, false, false, 2]);
  expect(told[0]).toContain("скопировать и сохранить");
});

test.each([
  [null, DeadlockReason.VERSION, "temporarily", true],
  ["INIT_ENCRYPTED_ZIP_ERROR", DeadlockReason.CAN_NOT_LOAD, "passworded", false],
  ["ENCODER_FAILED", undefined, "broken", true],
  ["DOWNLOAD_FAILED", DeadlockReason.CAN_NOT_LOAD, "unavailable", false],
] as const)("the failure %s with the first reason %s shows the screen %s", (initError, reason, screen, isCritical) => {
  const store = new AppStore();
  expect(store.startingScreenLoadingType).toBe("loading");
  store.initError = initError;
  store.enterDeadlocked(reason);
  // Must have no effect. If this harmless reason replaced the first, the VERSION and
  // ENCODER_FAILED cases would no longer be critical.
  store.enterDeadlocked(DeadlockReason.GOODBYE);
  expect([store.startingScreenLoadingType, store.isCriticalDeadlock]).toEqual([screen, isCritical]);
});
