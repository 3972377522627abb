/*
 * Checks complete and incomplete elements against workbook types, including the exact wording of
 * the errors. The schema module is imported only for its side effects.
 */
import { expect, it } from "vitest";
import "../spreadsheet.ts";
import type { TypedElement } from "../types/TypedElement.ts";
import { get } from "../types/table.ts";
import { assertComplete } from "./assertComplete.ts";

const sheet = { __tag: "sheet", name: "One", sheetId: 1, id: "rId1" };

// In the third case the workbook itself is complete, so the error must come from the nested
// element. The last case shows that an undefined attribute counts as missing.
it.each<[TypedElement, string, RegExp | undefined]>([
  [{ sheets: { __tag: "sheets", children: [sheet] } }, "s:CT_Workbook", undefined],
  [{ __tag: "workbook" }, "s:CT_Workbook", /Property s:sheets is missing in workbook<s:CT_Workbook>/],
  [{ sheets: { __tag: "sheets", children: [] } }, "s:CT_Workbook", /Child s:sheet is missing in sheets<s:CT_Sheets>/],
  [{ ...sheet, id: undefined }, "s:CT_Sheet", /Attribute r:id is missing in sheet<s:CT_Sheet>/],
])("asks for what a type requires (%#)", (element, type, message) => {
  let error: unknown;
  try {
    assertComplete(element, get(type));
  } catch (thrown) {
    error = thrown;
  }
  if (message) expect(String(error)).toMatch(message);
  else expect(error).toBeUndefined();
});
