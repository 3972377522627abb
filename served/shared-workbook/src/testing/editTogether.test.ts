import { openTable } from "@zorvy/sheet-operations/testing";
import { test } from "vitest";
import { editTogether } from "./editTogether.ts";

test("two users who hear of each other late end with one sound workbook, whatever they do and take back", async () => {
  const model = await openTable();
  for (let seed = 0; seed < 20; seed++) editTogether(model, { seed, count: 150 });
});
