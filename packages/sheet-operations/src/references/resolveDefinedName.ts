import { isSameName } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { findDefinedName } from "./findDefinedName.ts";

/** Returns the formula that a name represents on a sheet. The name of a table represents its data. */
export function resolveDefinedName(model: SpreadsheetModel, name: string, sheet?: number): string | undefined {
  const defined = findDefinedName(model, name, sheet);
  if (defined) return defined.v_;
  const isTable = model.worksheet.some((worksheet) =>
    worksheet?.tableParts.tablePart.some(({ table }) => isSameName(table?.displayName ?? table?.name, name)),
  );
  return isTable ? `${name}[]` : undefined;
}
