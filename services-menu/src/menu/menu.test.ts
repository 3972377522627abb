/*
 * Checks which services `builtInEntries` lists, in what order and with which links, for the init
 * data of different kinds of user. The flags pass through `readInitData` first, and the result is
 * combined with the domain settings and, in the second table, with address patterns.
 */
import { expect, it } from "vitest";
import { readInitData } from "./InitData.ts";
import { builtInEntries } from "./menuEntries.ts";

const HOME = { homeDomains: ["one", "two"], staffDomain: "staff" };
const links = {
  mail: "https://mail.{domain}.example",
  forms: "https://forms.example/admin",
  wiki: "https://wiki.{domain}.example/",
  tracker: "https://tracker.example/?a=1",
  calls: "javascript:alert(1)",
};

// After the title come the init data, the domain, the expected maximum and the expected ids in
// order. The maximum doesn't shorten the list: the first row has 6 but ten ids. In the fourth row
// the two features raise it from 7 to 20 and move the tracker ahead of administration.
it.each([
  [
    "a consumer",
    { show_fan: true },
    "far",
    6,
    "mail drive Scrivo calendar calls whiteboard notes forms mailContacts mailings",
  ],
  [
    "a consumer at home",
    { show_plankly: false },
    "two",
    7,
    "assistant mail drive Scrivo calendar calls notes forms mailContacts",
  ],
  [
    "a business's admin",
    { is_b2b_admin: true },
    "one",
    7,
    "assistant mail drive Scrivo calendar calls messenger administration whiteboard tracker wiki forms notes mailContacts",
  ],
  [
    "a business's admin who works with tasks",
    { is_b2b_admin: true, features: { global_bar_raise_wtf: 1, global_bar_unlimited_list: 1 } },
    "one",
    20,
    "mail drive Scrivo calendar calls messenger tracker administration wiki forms assistant whiteboard notes mailContacts",
  ],
  [
    "an installation",
    { is_on_prem: true, is_corp: true },
    "one",
    7,
    "drive whiteboard tracker wiki forms contacts Scrivo",
  ],
  ["a cloud", { is_cloud: true }, "one", 7, "tracker wiki forms cloudConsole Scrivo"],
  [
    "the operator's staff",
    { is_corp: true },
    "one",
    7,
    "mail calendar calls messenger Scrivo legacyTracker drive staffPortal assistant staffDirectory staffWiki forms staffHelp staffBlog notes mailContacts mailingLists roomBooking",
  ],
])("lists the services for %s", (_, initData, domain, maximum, expected) => {
  const content = builtInEntries(readInitData(undefined, initData), { ...HOME, domain });
  expect([content.maximum, content.entries.map(({ id }) => id).join(" ")]).toEqual([maximum, expected]);
});

// For a business, "{domain}" becomes "one", and the tracker's "?a=1" is kept in front of the added
// `skipPromo=1`. The contacts link is built on the mail pattern. Staff get "staff" in the wiki
// address although their domain is "one", and their tracker link has no `skipPromo`.
it.each([
  [
    "a business",
    { is_b2b_user: true },
    {
      mail: "https://mail.one.example/",
      forms: "https://forms.example/cloud/admin",
      wiki: "https://wiki.one.example/?skipPromo=1",
      tracker: "https://tracker.example/?a=1&skipPromo=1",
      mailContacts: "https://mail.one.example/#contacts",
      calls: undefined,
      drive: undefined,
    },
  ],
  [
    "the operator's staff",
    { is_corp: true },
    { staffWiki: "https://wiki.staff.example/", legacyTracker: "https://tracker.example/?a=1" },
  ],
])("makes the links for %s from the operator's patterns", (_, initData, expected) => {
  const { entries } = builtInEntries(readInitData(undefined, initData), { ...HOME, domain: "one", links });
  // Only the listed ids are compared. Those expected as undefined must still be among the entries:
  // `drive` has no pattern, and the `javascript:` pattern of `calls` yields no link.
  expect(Object.fromEntries(entries.map(({ id, href }) => [id, href]))).toMatchObject(expected);
});
