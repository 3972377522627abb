/*
 * Runs one table of inputs through both address parsers, as a link and as a picture. The two
 * differ for plain http, which is rejected for pictures, and for image data URLs, which are
 * rejected for links.
 */
import { expect, it } from "vitest";
import { parsePictureUrl, parseWebUrl } from "./parseWebUrl.ts";

it.each([
  ["https://host.example/a?b#c", true, true],
  ["http://host.example/", true, false],
  ["data:image/png;base64,AA==", false, true],
  ["data:text/html,<script>", false, false],
  ["https://user@host.example/", false, false],
  ["https://:secret@host.example/", false, false],
  ["javascript:alert(1)", false, false],
  [" java\nscript:alert(1)", false, false],
  ["/relative", false, false],
  [5, false, false],
])("%j is accepted as a link: %s, as a picture: %s", (address, isLink, isPicture) => {
  // The parsers return the address itself or `undefined`, so acceptance is tested by comparing
  // with `undefined`.
  expect([parseWebUrl(address) !== undefined, parsePictureUrl(address) !== undefined]).toEqual([isLink, isPicture]);
});
