import { toastStore } from "@zorvy/design-system/core";
import { service } from "@zorvy/signals";
import { afterEach, expect, it } from "vitest";
import { offerLostText } from "./offerLostText.ts";

afterEach(() => service.destroy());

it("tells of edits without words in one passing notice, and keeps words until they are copied", () => {
  const lose = (name: string, text = "") => offerLostText(text, { edits: [{ thing: "sheet", act: "deleted", name }] });
  const look = () => toastStore.toasts.map(({ children, timeout }) => [children, timeout < Infinity]);
  const conflict = "Это нельзя совместить с изменениями другого пользователя.";
  const first = lose("A");
  lose("B");
  lose("C", "Words");
  expect(look()).toEqual([
    [`Лист «A» не удалён. Лист «B» не удалён. ${conflict}`, true],
    ["Words", false],
  ]);
  toastStore.close(first);
  lose("D");
  expect(look()).toEqual([
    ["Words", false],
    [conflict, true],
  ]);
});

it("shows the first of many values, which would cover the window, and then the last ones as they come", () => {
  const id = offerLostText([1, 2, 3, 4, 5, 6, 7].join("\n"));
  expect(toastStore.toasts[0]?.children).toBe("1\n2\n3\n4\n5\n6…");
  offerLostText([1, 2, 3, 4, 5, 6, 7, 8].join("\n"), { id });
  expect(toastStore.toasts.map(({ children }) => children)).toEqual(["…3\n4\n5\n6\n7\n8"]);
});
