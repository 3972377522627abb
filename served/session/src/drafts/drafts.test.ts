import { AppLoadingState } from "@zorvy/editor-shared";
import { Restriction } from "@zorvy/session-client";
import { expect, test } from "vitest";
import { SaveCopySwitch, saveCopySwitch } from "../session/SaveCopySwitch.ts";
import { SessionAppStore } from "../session/SessionAppStore.ts";

test("an edit of a viewed document begins a draft, which sends nothing", () => {
  const store = new SessionAppStore();
  store.offersDrafts = true;
  store.appMode = "View";
  expect([store.ensureEditing(), store.isDraftMode]).toEqual([false, false]);
  store.appLoadingState = AppLoadingState.Complete;
  const takeBack = store.registerReadonlyDependency("lock", () => true);
  expect([store.ensureEditing(), store.isDraftMode]).toEqual([false, false]);
  takeBack();
  expect([store.ensureEditing(), store.isDraftMode, store.restrictions]).toEqual([true, true, Restriction.Isolated]);
  expect([store.canSendBundles, store.canApplyBundles, store.activateDraft()]).toEqual([false, false, false]);
  saveCopySwitch.begin();
  expect(store.isReadonly).toBe(true);
  saveCopySwitch.cancelSaving();
  expect(store.isReadonly).toBe(false);
});

test("a draft gives way to its copy step by step, and a failed switch is final", () => {
  const change = new SaveCopySwitch();
  expect([change.confirmSavedCopy(), change.begin(), change.begin(), change.cancelSaving()]).toEqual([
    false,
    true,
    false,
    true,
  ]);
  change.begin();
  expect([change.confirmSavedCopy(), change.cancelSaving(), change.failSwitching()]).toEqual([true, false, true]);
  expect([change.begin(), change.complete(), change.isInputBlocked]).toEqual([false, false, true]);
});
