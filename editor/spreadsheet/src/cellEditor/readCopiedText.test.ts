// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { readCopiedText } from "./readCopiedText.ts";

it.each([
  ["a cell with several lines", '"He ""himself""\r\nsaid so"\r\n', 'He "himself"\nsaid so'],
  ["several cells", 'a\t"b\nc"\n"d"\t"""e"""', 'a\tb\nc\n"d"\t"e"'],
  ["a cell with one line", '"a" and "b"\n', '"a" and "b"'],
])("reads the text of %s", (_, copied, text) => {
  const data = new DataTransfer();
  data.setData("text/plain", copied);
  expect(readCopiedText(data)).toBe(copied);
  data.setData("text/html", "<p>");
  // HTML without a table only causes trimming, so the quotes and the inner `\r\n` stay.
  expect(readCopiedText(data)).toBe(copied.trim());
  data.setData("text/html", "<meta><TABLE border=1><tr><td>");
  // In a table, `"d"` keeps its quotes because it has no tab, line break or doubled quote inside,
  // while `"""e"""` becomes `"e"`.
  expect(readCopiedText(data)).toBe(text);
});
