/*
 * Reuses one opened table for the seeds 0 to 19; editTogether throws on a fault, so nothing is
 * asserted here.
 */
import { openTable } from "@zorvy/sheet-operations/testing";
import { test } from "vitest";
import { editTogether } from "./editTogether.ts";

test("two users with delayed synchronisation end with the same valid workbook after random edits and undos", async () => {
  const model = await openTable();
  for (let seed = 0; seed < 20; seed++) editTogether(model, { seed, count: 150 });
});
