/*
 * Checks which values `webAddress` and `pictureAddress` accept, with one table for both. An https
 * address passes as either, http as a link alone, and an image data URL as a picture alone.
 */
import { expect, it } from "vitest";
import { pictureAddress, webAddress } from "./webAddress.ts";

// The number 5 stands for input that isn't a string, and the relative path for a string that can't
// be parsed without a base.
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
])("for %j, it is %s that it can be a link, and %s that it can be a picture", (address, isLink, isPicture) => {
  expect([webAddress(address) !== undefined, pictureAddress(address) !== undefined]).toEqual([isLink, isPicture]);
});
