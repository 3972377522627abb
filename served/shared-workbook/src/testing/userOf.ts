import { testHost } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { doAgain } from "../mending/doAgain.ts";
import { mendWorkbook } from "../mending/mendWorkbook.ts";
import { SharingUser } from "./SharingUser.ts";

/** One of several users who share a workbook. His workbook is put right as the editor does it. */
export function userOf(start: SpreadsheetModel): SharingUser {
  return new SharingUser(
    start,
    (model, steps) => doAgain(model, testHost, steps),
    undefined,
    (...change) => mendWorkbook(testHost, ...change),
  );
}
