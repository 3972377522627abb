/*
 * Compares createTextComparer with Intl.Collator for every pair of sample texts, so that its
 * shortcut by character codes can't change the order unnoticed.
 */
import { expect, test } from "vitest";
import { createTextComparer } from "./createTextComparer.ts";

test.each(["ru", "en", "tr", "kk"])("sorts texts in the order of %s", (locale) => {
  const letters = "аәбвгғдеёжзийкқлмнңоөпрстуұүфхһцчшщъыіьэюя abcdefghijklmnopqrstuvwxyz 0123456789 АЯІҮЁAZ-№".split(
    "",
  );
  const [compare, collator] = [createTextComparer(locale), new Intl.Collator(locale)];
  // The common start moves the first difference to index 3 or later.
  const texts = ["", "1", "Я", "я2"].flatMap((end) => letters.map((letter) => `№ 1${letter}${end}`));
  const wrong = texts.flatMap((a) =>
    texts.filter((b) => Math.sign(compare(a, b)) !== Math.sign(collator.compare(a, b))).map((b) => `${a} | ${b}`),
  );
  expect(wrong).toEqual([]);
});
