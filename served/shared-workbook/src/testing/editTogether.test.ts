import { openTable } from "@zorvy/sheet-operations/testing";
import { test } from "vitest";
import { editTogether } from "./editTogether.ts";

test("undo and redo leave a sound workbook while another user edits it too", async () => {
  const model = await openTable();
  for (let seed = 0; seed < 6; seed++) editTogether(model, { seed, count: 150 });
});
