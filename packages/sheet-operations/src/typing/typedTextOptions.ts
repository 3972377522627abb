import type { TypedTextOptions } from "@zorvy/formulas";
import type { InstructionContext } from "../context/InstructionContext.ts";

/** Returns the options for reading what the user types into a workbook. */
export function typedTextOptions({ model, host }: Pick<InstructionContext, "model" | "host">): TypedTextOptions {
  const date1904 = model.workbook.workbookPr?.date1904 ?? false;
  return { locale: host.locale, date1904, currentYear: host.now().getFullYear() };
}
