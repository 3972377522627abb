// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { CustomColorStore } from "./CustomColorStore.ts";

test("later windows have the colours that were mixed in any window, and not those of a file", () => {
  const [first, second] = [new CustomColorStore(), new CustomColorStore()];
  first.keepColor("#aa0000");
  second.addColors(["#00bb00", "#FF0000"]);
  second.keepColor("#0000CC");
  first.keepColor("#AA0000");
  expect(second.customColors).toEqual(["#00BB00", "#0000CC"]);
  expect(new CustomColorStore().customColors).toEqual(["#0000CC", "#AA0000"]);
});
