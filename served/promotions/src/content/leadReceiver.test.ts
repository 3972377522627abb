/*
 * Checks when a promotion shows a form that has no receiver. Each row gives a format, its buttons
 * and a user id, while the gateway and the page's one action, `greet`, stay the same.
 */
import { expect, it } from "vitest";
import type { Promo, PromoFormat } from "../records/Promo.ts";
import { asksInVain } from "./leadReceiver.ts";

/**
 * The list must not be empty: without fields `asksInVain` returns false before it looks for a
 * receiver.
 */
const formUsersData = { fields: [{ condition: "NAME" }] };
const sending = { serviceAction: { name: "sendPersonalData" } };
const gateway = "https://gateway.example.com";

it.each<[what: string, format: PromoFormat, promo: Partial<Promo>, uid: string, isVain: boolean]>([
  ["a gateway", "popup", { rightButton: sending }, "1", false],
  ["a gateway that doesn't know the user", "popup", { rightButton: sending }, "", true],
  ["another button than the one that sends", "cornerPopup", { rightButton: sending }, "1", true],
  ["an action of the page", "sideSheet", { firstButton: { serviceAction: { name: "greet" } } }, "", false],
  ["an action that the page doesn't have", "sideSheet", { firstButton: { serviceAction: { name: "x" } } }, "1", true],
  ["nobody, in a format without forms", "topline", {}, "", false],
  ["nobody, in a format that has forms for fingers only", "fullscreen", {}, "", false],
])("a form may go to %s", (_, format, promo, uid, isVain) => {
  // The row's `promo` is spread last, so its buttons join the shared form and could also replace
  // these defaults.
  const selected = { format, isPersistent: false, promo: { name: "a", formUsersData, ...promo } };
  expect(asksInVain(selected, { platform: "desktop", urls: { gateway }, uid, serviceActions: { greet() {} } })).toBe(
    isVain,
  );
});
