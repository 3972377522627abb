// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { CustomColorStore } from "./CustomColorStore.ts";

// Both stores exist before either keeps a colour, so the second never sees "#AA0000". Keeping that
// colour again moves it to the front instead of duplicating it.
test("new windows offer the mixed colours of all windows, but not those of files", () => {
  const [first, second] = [new CustomColorStore(), new CustomColorStore()];
  first.keepColor("#aa0000");
  second.addColors(["#00bb00", "#FF0000"]);
  second.keepColor("#0000CC");
  first.keepColor("#AA0000");
  expect(second.offered(9)).toEqual(["#0000CC", "#00BB00"]);
  expect(new CustomColorStore().offered(9)).toEqual(["#AA0000", "#0000CC"]);
});

// Of five places, the file may take at least three, or more if the user has fewer than two
// colours.
test.each([
  ["12345", "ab", "123ab"],
  ["12345", "abcdef", "12abc"],
  ["1", "abcdef", "1abcd"],
  ["123456", "", "12345"],
  ["12a", "ab", "12ab"],
])(
  "with the custom colours %s and the file's colours %s, a picker with space for five offers %s",
  (own, ofFile, offered) => {
    localStorage.clear();
    const colorsOf = (letters: string) => [...letters].map((letter) => `#${letter.toUpperCase().repeat(6)}`);
    const store = new CustomColorStore();
    store.addColors(colorsOf(ofFile));
    // The colour kept last is offered first, hence the reversed order.
    for (const color of colorsOf(own).reverse()) store.keepColor(color);
    expect(store.offered(5)).toEqual(colorsOf(offered));
  },
);
