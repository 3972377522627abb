/*
 * Checks that files and drafts are merged, newest first, under headings for their calendar days in
 * two languages.
 */
import type { RecentFileEntry, RecoverableDraft } from "@zorvy/desktop-ipc";
import { setLocale } from "@zorvy/i18n";
import { expect, test } from "vitest";
import { buildRecentListItems } from "./buildRecentListItems.ts";

/**
 * A time without a zone is read as local time, so the days match in any time zone.
 */
const at = (time: string) => new Date(time).getTime();

test.each([
  ["ru", ["Сегодня", "a", "Вчера", "draft", "b", "1 января", "c", "31 декабря 2026 г.", "d"]],
  ["kk", ["Бүгін", "a", "Кеше", "draft", "b", "1 қаңтар", "c", "2026 ж. 31 желтоқсан", "d"]],
] as const)("files and drafts are grouped by calendar day, in %s", (locale, expected) => {
  setLocale(locale);
  // Midnight sits just inside today, 00:01 just inside yesterday; `d` needs a year in its heading.
  const times = { a: "2027-01-03T00:00", b: "2027-01-02T00:01", c: "2027-01-01T23:59", d: "2026-12-31T12:00" };
  const files = Object.entries(times).map(([path, time]) => ({ path, lastOpen: at(time) }) as RecentFileEntry);
  const drafts = [{ key: "draft", createdAt: at("2027-01-02T23:59") } as RecoverableDraft];
  const items = buildRecentListItems(files, drafts, at("2027-01-03T00:05"));
  expect(items.map((item) => (item.type === "header" ? item.label.replace(/\s/g, " ") : item.id))).toEqual(expected);
});
