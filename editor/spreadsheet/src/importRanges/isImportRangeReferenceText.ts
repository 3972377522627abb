import { fromA1Text } from "@zorvy/ranges";

/** Whether a text can refer to a range of another workbook: an address with or without a sheet, or a defined name. */
export function isImportRangeReferenceText(text: string): boolean {
  if (/^[^a-z]?$/i.test(text)) return false;
  const body = text.lastIndexOf("!");
  if (/!.*:/.test(text.slice(0, Math.max(body, 0)))) return false;
  const parts = text.slice(body + 1).split(":");
  const looksLikeCell = /^(?:[a-z]{1,3}\d+|r\d+c\d+)$/i.test(text);
  if (body < 0 && parts.length === 1 && !looksLikeCell) return true;
  return parts.length <= 2 && parts.every((part) => part !== "" && fromA1Text(`${part}:${part}`) !== undefined);
}
