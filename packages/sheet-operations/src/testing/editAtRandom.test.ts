/*
 * Applies 200 random operations per seed to a workbook full of references; editAtRandom itself
 * throws on faulty undoing, redoing or copying, which leaves saving to check.
 */
import { openWorkbook, saveWorkbook } from "@zorvy/workbook/testing";
import { test } from "vitest";
import { assertSurvivesSaving } from "./assertSurvivesSaving.ts";
import { editAtRandom } from "./editAtRandom.ts";
import { everyReference } from "./everyReference.ts";

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  "random operations can be undone, sent to other users and saved (seed %i)",
  async (seed) => {
    const { edited } = editAtRandom(await openWorkbook(everyReference()), { seed, count: 200 });
    await assertSurvivesSaving(edited, saveWorkbook(edited));
  },
);
