/*
 * Checks the logic of the menu without a page: how user data is validated and read, which services
 * and links follow from it, and which labels and plural forms are used. Most tests pass records
 * through `readInitData` and hand the result to `getBuiltInEntries`, then compare ids, addresses
 * or flags. `readInitData` takes up to three records: the user's own, the defaults and what the
 * web page knows. The tests share only constant settings, so their order doesn't matter.
 */
import { expect, it } from "vitest";
import { getLabelRules } from "./getLabelRules.ts";
import { globalBarLabel, globalBarLabels } from "./globalBarLabels.ts";
import { readInitData, validateInitData } from "./InitData.ts";
import { attachServiceIcons, getBuiltInEntries, mapInitDataServices } from "./menuEntries.ts";

/**
 * "one" and "two" count as home, while "far" in the tests below doesn't. The staff domain replaces
 * `{domain}` in links for staff.
 */
const HOME = { homeDomains: ["one", "two"], staffDomain: "staff" };
/**
 * Each pattern covers a different case: a domain to fill in, an existing path, an existing query,
 * and a scheme that must not become a link.
 */
const links = {
  mail: "https://mail.{domain}.example",
  forms: "https://forms.example/admin",
  wiki: "https://wiki.{domain}.example/",
  tracker: "https://tracker.example/?a=1",
  calls: "javascript:alert(1)",
};

// Each row gives the user data, the domain, the expected maximum and the expected ids in order.
// The maximum doesn't shorten the list: the first consumer has a maximum of 6 but 10 entries. The
// installation row also sets `is_corp`, and shows that `is_on_prem` takes precedence.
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
])("the menu has the right services for %s", (_, initData, domain, maximum, expected) => {
  const content = getBuiltInEntries(readInitData(undefined, initData), { ...HOME, domain });
  expect([content.maximum, content.entries.map(({ id }) => id).join(" ")]).toEqual([maximum, expected]);
});

// For a business, "/admin" becomes "/cloud/admin", `skipPromo` joins any existing query, and the
// address of `mailContacts` is derived from that of `mail`. An undefined address stands for a
// service that is listed without a link: `calls` has a script address and `drive` has no pattern.
// Staff get the patterns of `wiki` and `tracker` under other ids and without `skipPromo`.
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
])("the links for %s are created from the operator's patterns", (_, initData, expected) => {
  const { entries } = getBuiltInEntries(readInitData(undefined, initData), { ...HOME, domain: "one", links });
  expect(Object.fromEntries(entries.map(({ id, href }) => [id, href]))).toMatchObject(expected);
});

it("the current service is always in the menu, and links include it as their source", () => {
  const settings = { domain: "far", links: { calls: "https://calls.example" } };
  // Only `calls` is allowed, yet `mail` is added as the current service. It comes last, although
  // it leads the usual list for consumers.
  const fromMail = getBuiltInEntries(readInitData(), settings, ["calls"], "mail").entries;
  expect(fromMail.map(({ id, href }) => [id, href])).toEqual([
    ["calls", "https://calls.example/?source=tab-mail"],
    ["mail", undefined],
  ]);
  // `extensions` isn't among the services for consumers, so being the current one doesn't add it.
  expect(getBuiltInEntries(readInitData(), settings, [], "extensions").entries).toEqual([]);
});

it("titles and colours are read from a user's own list, but no other styles", () => {
  const service = { href: "https://a.example", icon: "", dropdownIcon: "", selectedColor: "#fff" };
  // Empty titles are passed over in favour of a language that has text. The second service has a
  // valid text colour but loses both colours, because its background isn't a plain colour.
  const services = [
    { ...service, id: "one", title: { ru: "", en: "One" } as Record<string, string>, selectedBg: "#3B82F6" },
    {
      ...service,
      id: "two",
      title: { ru: "", uz: "Two" } as Record<string, string>,
      selectedBg: "url(https://b.example)",
    },
  ];
  expect(mapInitDataServices(services, readInitData()).entries).toMatchObject([
    { title: "One", colors: { background: "#3B82F6", color: "#fff" } },
    { title: "Two", colors: undefined },
  ]);
});

it("malformed user data is skipped, its first error is reported, and plans are offered if the server says so", () => {
  const data = { logo_url: "javascript:alert(1)", user_name: 5, is_corp: "yes", manage_tariff: true };
  const faults: string[] = [];
  const check = (value: unknown) => validateInitData(value, (fault) => faults.push(fault));
  // Two fields of `data` are wrong, but only `user_name` is reported, since checking stops at the
  // first error. A script address in `logo_url` passes here because it is a string, and is only
  // dropped on reading. Missing data and a malformed `services` are accepted too.
  expect([data, { is_corp: null }, { logo_url: "", services: 5 }, null].map(check)).toEqual([false, false, true, true]);
  expect(faults).toEqual([
    "[validateInitData] 'user_name' in the initData is not a string",
    "[validateInitData] 'is_corp' in the initData is not a boolean",
  ]);
  // The number in `user_name` is skipped, so the name comes from the defaults, and "yes" doesn't
  // make the user staff.
  const user = readInitData(data, {
    user_name: "Anna",
    is_b2b_user: true,
    features: { global_bar_manage_tariff: true },
  });
  expect(user).toMatchObject({ name: "Anna", logo: undefined, isCorp: false, managesPlan: true, seesPlans: false });
});

// Earlier records win over later ones: `is_smb: false` beats `show_monetization: true` in the
// defaults, and `is_corp: false` beats the staff flag of the web page. `is669Sid` makes a user
// staff only together with `preferCorp`. `as const` keeps the records as tuples, which TypeScript
// needs to spread them into the parameters.
it.each([
  ["a consumer", [], true, false],
  ["a user without data from the server", [{ show_monetization: null }], false, false],
  ["a small business", [{ is_smb: 1 }, { is_b2b_user: true }], true, false],
  ["a user whose own record contradicts the default", [{ is_smb: false }, { show_monetization: true }], false, false],
  ["a member of an organisation according to the web page", [{}, {}, { isB2b: true }], false, false],
  ["the operator's staff", [{}, {}, { isLumokoTeamSSO: true }], false, true],
  ["staff who prefer the menu for staff", [{}, {}, { is669Sid: true, preferCorp: true }], false, true],
  ["staff who don't prefer it", [{}, {}, { is669Sid: true }], true, false],
  [
    "a user for whom the server and the web page differ",
    [{ is_corp: false }, {}, { isLumokoTeamSSO: true }],
    true,
    false,
  ],
] as const)("for %s, seesPlans is %s and isCorp is %s", (_, records, seesPlans, isCorp) => {
  expect(readInitData(...records)).toMatchObject({ seesPlans, isCorp });
});

it("only services that the web page lists or allows are shown, and always this application", () => {
  const page = { title: "A", href: "https://a.example", target: "_self" } as const;
  const given = [
    { ...page, id: "mail" },
    { ...page, id: "foreign" },
    { ...page, id: "other", icon: "", dropdownIcon: "" },
  ];
  // "mail" gets a built-in icon and "other" brings its own icon fields. "foreign" has neither and
  // is dropped.
  expect(attachServiceIcons(given, 3).entries.map(({ id }) => id)).toEqual(["mail", "other"]);
  const allowed = (ids: string[]) => getBuiltInEntries(readInitData(), HOME, ids).entries.map(({ id }) => id);
  // The allowed ids only filter the list and don't order it, so `mail` precedes `forms`. `support`
  // isn't offered to consumers, and Scrivo is appended as the default current service.
  expect([allowed([]), allowed(["forms", "mail", "support"])]).toEqual([["Scrivo"], ["mail", "forms", "Scrivo"]]);
});

it("all texts of the menu exist in its languages, and other languages are rejected", () => {
  for (const { "tessel-components": keysets, lexaro } of Object.values(globalBarLabels)) {
    const labels = Object.entries(keysets["global-bar"]);
    const forms = { one: "one", some: "some", many: "many", none: "" };
    // Labels are called without parameters and must not be empty. The plural label is left out
    // because it is empty without a count, as the check for "ru" below shows.
    expect(labels.filter(([key, label]) => key !== "test-plural" && !label({}))).toEqual([]);
    expect(keysets["global-bar"]["test-plural"]({ count: 1 })).toMatch(/^%1 /);
    expect(lexaro.dynamic.plural({ ...forms, count: 1 })).toBe("one");
  }
  expect(globalBarLabel("uk", "more")).toBe("Ще");
  expect(globalBarLabel("tr", "account")).toBe("Kullanıcı hesabı");
  expect(globalBarLabel("ru", "test-plural")).toBe("");
  expect(() => globalBarLabel("de", "more")).toThrow('Unsupported lang "de"');
  expect(() => globalBarLabel("kk", "nothing")).toThrow('Unknown key "nothing" for lang "kk"');
});

// In Russian and Belarusian the last digit decides, so 21 is like 1 and 22 like 2, but 11 to 14
// and 111 to 114 take "many". English uses "one" for 1 alone, so 21 is "some". Zero and values
// that aren't numbers take "none".
it.each([
  ["ru", [1, 21, 101], "one"],
  ["ru", [2, 3, 4, 22], "some"],
  ["be", [5, 11, 12, 14, 111, 112], "many"],
  ["en", [1], "one"],
  ["en", [2, 21], "some"],
  ["uz", [0, "x"], "none"],
])("in the language %s, the numbers %j have the plural form “%s”", (language, counts, form) => {
  const forms = { one: "one", some: "some", many: "many", none: "none" };
  for (const count of counts) expect(getLabelRules(language).plural_adv({ ...forms, count })).toBe(form);
});
