/*
 * Checks how texts are looked up, formatted and rendered as elements, with one catalogue that
 * lacks some languages. The interface language is state of the locale module, so afterEach puts
 * Russian back for the next test.
 */
import { logger } from "@zorvy/signals";
import { renderToStaticMarkup } from "react-dom/server";
import { afterEach, expect, test, vi } from "vitest";
import { type Catalogue, createMessages } from "./createMessages.ts";
import { getLocale, resolveLocale, setLocale } from "./locale.ts";
import { createMessages as createPageMessages } from "./react/createMessages.tsx";

const files = "{count, plural, =0 {нет файлов} one {# файл} few {# файла} many {# файлов} other {# файла}}";
/** The type of a catalogue requires all languages, but the lookup copes with missing ones. */
const incomplete = {
  files: { ru: files, en: "{count, plural, one {# file} other {# files}}" },
  onlyEnglish: { en: "Word", ru: null },
  help: { ru: "См. <link>справку и <b>примеры</b></link>", en: null },
  broken: { ru: "{count" },
};
const catalogue = incomplete as unknown as Catalogue<keyof typeof incomplete>;
const { t } = createMessages(catalogue);

afterEach(() => {
  setLocale("ru");
  vi.restoreAllMocks();
});

test("texts follow the language, its plural rules and its fallback languages", () => {
  expect(getLocale()).toBe("ru");
  // The exact case =0 wins over the category "many", which the Russian rules give for 0.
  expect([0, 1, 3, 5].map((count) => t("files", { count }))).toEqual(["нет файлов", "1 файл", "3 файла", "5 файлов"]);
  expect(t("onlyEnglish")).toBe("Word");
  setLocale("kk");
  // Without a Kazakh text, the Russian one is used with Russian rules, where 5 is "many". Kazakh
  // rules would choose "other" and give "5 файла".
  expect(t("files", { count: 5 })).toBe("5 файлов");
  setLocale("tr");
  expect(t("files", { count: 5 })).toBe("5 files");
});

test("formatting a text doesn't load the data of all languages, which would block the renderer", () => {
  const isSupported = vi.spyOn(Intl.NumberFormat, "supportedLocalesOf");
  // Needs its own lookup: the shared `t` may already have cached the message for ru:files, and
  // then nothing would be constructed.
  expect(createMessages(catalogue).t("files", { count: 0 })).toBe("нет файлов");
  expect(isSupported).not.toHaveBeenCalled();
});

test("a text that can't be formatted is shown as its key and logged", () => {
  const error = vi.spyOn(logger, "error").mockImplementation(() => {});
  // The three calls fail differently: a syntax error in the text, no value for `count`, and a key
  // that the catalogue lacks.
  expect(t("broken")).toBe("broken");
  expect(t("files")).toBe("files");
  expect(t("nothing" as "files")).toBe("nothing");
  expect(error).toHaveBeenCalledTimes(3);
});

test("language tags are resolved to languages of the interface", () => {
  // "de-DE" is valid but not supported, while "not a tag" makes Intl.Locale throw. Both end at the
  // default.
  expect(["ru-RU", "EN", "kk-KZ", "de-DE", "not a tag", undefined].map(resolveLocale)).toEqual([
    "ru",
    "en",
    "kk",
    "ru",
    "ru",
    "ru",
  ]);
});

test("messages can contain elements", () => {
  // React reports list elements without keys through console.error, so this notices nodes that are
  // passed on as plain arrays.
  const complaints = vi.spyOn(console, "error");
  const { Message } = createPageMessages(catalogue);
  const values = { link: (text: any) => <a href="/help">{text}</a>, b: (text: any) => <b>{text}</b> };
  expect(renderToStaticMarkup(<Message id="help" values={values} />)).toBe(
    'См. <a href="/help">справку и <b>примеры</b></a>',
  );
  expect(complaints).not.toHaveBeenCalled();
});
