/*
 * Checks for which promotions a form would have nowhere to go, depending on the format, the
 * button's action and whether the user is known.
 */
import { expect, it } from "vitest";
import type { Promo, PromoFormat } from "../records/Promo.ts";
import { formHasNoReceiver } from "./findLeadReceiver.ts";

/**
 * Every case has this form, so a result of false never comes from a missing form.
 */
const formUsersData = { fields: [{ condition: "NAME" }] };
const sending = { serviceAction: { name: "sendPersonalData" } };
const gateway = "https://gateway.example.com";

// The last two cases expect false even without a button or a user.
it.each<[what: string, format: PromoFormat, promo: Partial<Promo>, uid: string, isVain: boolean]>([
  ["a gateway", "popup", { rightButton: sending }, "1", false],
  ["a gateway without a known user", "popup", { rightButton: sending }, "", true],
  ["a form whose button has no action", "cornerPopup", { rightButton: sending }, "1", true],
  [
    "an action that the web page provides",
    "sideSheet",
    { firstButton: { serviceAction: { name: "greet" } } },
    "",
    false,
  ],
  [
    "an action that the web page doesn't provide",
    "sideSheet",
    { firstButton: { serviceAction: { name: "x" } } },
    "1",
    true,
  ],
  ["a format without forms", "topline", {}, "", false],
  ["a format with forms on touch screens only", "fullscreen", {}, "", false],
])("whether a form can be sent is known for %s", (_, format, promo, uid, isVain) => {
  const selected = { format, isPersistent: false, promo: { name: "a", formUsersData, ...promo } };
  // The gateway and the action "greet" are available in each case, so only the user id varies in
  // the environment.
  expect(
    formHasNoReceiver(selected, { platform: "desktop", urls: { gateway }, uid, serviceActions: { greet() {} } }),
  ).toBe(isVain);
});
