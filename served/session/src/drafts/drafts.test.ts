/*
 * Checks the state behind drafts without a window or a server. The first test follows a store from
 * viewing to an isolated draft, the second walks through the allowed steps of `SaveCopySwitch`.
 */
import { AppLoadingState } from "@zorvy/editor-shared";
import { Restriction } from "@zorvy/session-client";
import { expect, test } from "vitest";
import { SaveCopySwitch, saveCopySwitch } from "../session/SaveCopySwitch.ts";
import { SessionAppStore } from "../session/SessionAppStore.ts";

test("editing a document that is open for viewing starts a draft, which isn't sent", () => {
  const store = new SessionAppStore();
  store.offersDrafts = true;
  store.appMode = "View";
  expect([store.ensureEditing(), store.isDraftMode]).toEqual([false, false]);
  store.appLoadingState = AppLoadingState.Complete;
  // The document has loaded by now, so this read-only reason alone refuses the draft until
  // `takeBack` withdraws it.
  const takeBack = store.registerReadonlyDependency("lock", () => true);
  expect([store.ensureEditing(), store.isDraftMode]).toEqual([false, false]);
  takeBack();
  expect([store.ensureEditing(), store.isDraftMode, store.restrictions]).toEqual([true, true, Restriction.Isolated]);
  expect([store.canSendBundles, store.canApplyBundles, store.activateDraft()]).toEqual([false, false, false]);
  saveCopySwitch.begin();
  expect(store.isReadonly).toBe(true);
  // `saveCopySwitch` is shared by the module, so the test also has to leave it without a running
  // save.
  saveCopySwitch.cancelSaving();
  expect(store.isReadonly).toBe(false);
});

test("a draft is replaced by its copy in steps, and a failed switch is final", () => {
  const change = new SaveCopySwitch();
  // Array elements are evaluated from left to right, so each list is a sequence of steps. Here,
  // confirming before `begin` and a second `begin` are refused.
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
