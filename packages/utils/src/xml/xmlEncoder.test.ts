/*
 * Checks escaping and unescaping for XML and HTML, at once and in slices.
 */
import { expect, it } from "vitest";
import { runToEnd } from "../tasks/Task.ts";
import { escapeHtml, escapeXml, escapeXmlDeferred, unescapeXml, unescapeXmlDeferred } from "./xmlEncoder.ts";

it("escapes markup, the given quote, and white space that attributes would lose", () => {
  expect(escapeXml(`a<b & "c"`)).toBe("a&lt;b &amp; &quot;c&quot;");
  expect(escapeXml(`"'>`, "'")).toBe(`"&apos;&gt;`);
  // Attribute parsing turns tabs and line breaks into spaces, so they become references; the space
  // and \x7F stay.
  expect(escapeXml("\t\n\r \x7F\u{1F600}")).toBe("&#x9;&#xA;&#xD; \x7F&#x1F600;");
  expect([escapeXml(7), escapeXml(undefined)]).toEqual([7, undefined]);
});

it("writes characters that XML cannot contain as escape sequences", () => {
  expect(escapeXml("a\x01\v\uDC00\uFFFEz")).toBe("a\\u0001\\u000B\\uDC00\\uFFFEz");
  expect(escapeHtml("a\x01<\vz")).toBe("a&#x0001;&lt;&#x000B;z");
});

// "&amp;lt;" must end as "&lt;", not "<". References above 0x10FFFF, without digits or with a
// capital X stay unchanged.
it.each([
  ["&#65;&#x41;&#x4a;", "AAJ"],
  ["&amp;lt;&amp;amp;&#38;lt;", "&lt;&amp;&lt;"],
  ["&#x110000;&#99999999999;&#x;&#X41;&nbsp;& ;", "&#x110000;&#99999999999;&#x;&#X41;&nbsp;& ;"],
])("unescapes %s only once", (text, result) => {
  expect(unescapeXml(text)).toBe(result);
  expect(runToEnd(unescapeXmlDeferred(text))).toBe(result);
});

it("converting in slices gives the same result as converting at once", () => {
  const text = "\u{1F600}<ж\n".repeat(10_000);
  // The pattern is five units long, so the five shifts put each of its units at the first slice
  // boundary. With "abc", that boundary falls inside a surrogate pair.
  for (const shift of ["", "a", "ab", "abc", "abcd"]) {
    const escaped = escapeXml(shift + text);
    expect(runToEnd(escapeXmlDeferred(shift + text))).toBe(escaped);
    expect(runToEnd(unescapeXmlDeferred(shift + escaped))).toBe(shift + shift + text);
  }
  // The text has 50,000 units, which makes four slices of up to about 16,384, with a pause after
  // each.
  const task = escapeXmlDeferred(text);
  expect([task.next().done, task.next().done, task.next().done]).toEqual([false, false, false]);
});
