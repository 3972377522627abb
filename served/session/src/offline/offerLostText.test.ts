/*
 * Checks both kinds of notice through the toast store, by their message and by whether their
 * timeout is finite.
 */
import { toastStore } from "@zorvy/design-system/core";
import { service } from "@zorvy/signals";
import { afterEach, expect, it } from "vitest";
import { offerLostText } from "./offerLostText.ts";

afterEach(() => service.destroy());

it("a notice with lost text shows its beginning and stays until it is copied, and a notice without text closes itself", () => {
  offerLostText("");
  // Of the seven lines, six are kept, and the ellipsis stands for the seventh.
  offerLostText([1, 2, 3, 4, 5, 6, 7].join("\n"));
  expect(toastStore.toasts.map(({ children, timeout }) => [children, timeout < Infinity])).toEqual([
    ["Это нельзя совместить с изменениями другого пользователя.", true],
    ["1\n2\n3\n4\n5\n6…", false],
  ]);
});
