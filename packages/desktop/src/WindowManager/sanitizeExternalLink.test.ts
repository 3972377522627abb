/*
 * Checks which links are passed on, and with which mail fields.
 */
import { expect, test } from "vitest";
import { sanitizeExternalLink } from "./sanitizeExternalLink.ts";

// Field names are compared without decoding, so `%61ttach` is dropped too, while `Subject` matches
// in any case and keeps its spelling.
test.each([
  ["https://example.org/?attach=1#part", "https://example.org/?attach=1#part"],
  ["mailto:anna@example.org", "mailto:anna@example.org"],
  [
    "mailto:anna@example.org?Subject=a%26b&attach=/etc/passwd&body=c&%61ttach=d",
    "mailto:anna@example.org?Subject=a%26b&body=c",
  ],
  ["mailto:?attachment=/etc/passwd", "mailto:"],
  ["file:///etc/passwd", undefined],
  ["anna", undefined],
])("the link %j is opened as %j", (address, opened) => {
  expect(sanitizeExternalLink(address)).toBe(opened);
});
