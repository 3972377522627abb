/*
 * Tests that replacing and closing dialogs runs their `onHide` in order, without repeats.
 */
import { expect, test } from "vitest";
import { ModalStore } from "./ModalStore.ts";

test("`onHide` is called once, also if another dialog replaces the first", () => {
  const store = new ModalStore();
  const hidden: string[] = [];
  store.openModal("first", { onHide: () => hidden.push("first") });
  store.openModal("second", { onHide: () => hidden.push("second") });
  expect([store.showModal, store.shown?.content, hidden]).toEqual([true, "second", ["first"]]);
  store.closeModal();
  // The dialog is already gone here, so "second" must not be added again.
  store.closeModal();
  expect([store.showModal, hidden]).toEqual([false, ["first", "second"]]);
});
