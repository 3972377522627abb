/*
 * Runs `takePicturesFromRtf` on HTML and RTF whose picture counts match or differ, and compares
 * the resulting `src` addresses.
 */
import { expect, test } from "vitest";
import { takePicturesFromRtf } from "./takePicturesFromRtf.ts";

/**
 * Counts as one picture, since `\wmetafile8` doesn't match. The line break within the digits is
 * dropped: 89 50 4e 47 becomes `iVBORw==`.
 */
const picture = String.raw`{\*\shppict{\pict{\*\picprop}\picw1\pngblip
8950
4e47}}{\nonshppict{\pict\wmetafile8 0100}}`;
/**
 * The digits of `\blipuid` are skipped as a group, so only ffd8 is encoded.
 */
const jpeg = String.raw`{\pict\jpegblip\bliptag-12{\*\blipuid 00ff} ffd8}`;
const file = '<img src="file:///tmp/a.png" width="5">';

test.each([
  [
    "replaces local pictures with those of the RTF in their order",
    file + file,
    picture + jpeg,
    ["data:image/png;base64,iVBORw==", "data:image/jpeg;base64,/9g="],
  ],
  [
    "keeps pictures from the web",
    `<img src="https://x/a">${file}`,
    picture + jpeg,
    ["https://x/a", "data:image/jpeg;base64,/9g="],
  ],
  ["replaces no picture if the RTF lacks some", file + file, picture, ["file:///tmp/a.png", "file:///tmp/a.png"]],
])("%s", (_, html, rtf, addresses) => {
  expect(Array.from(takePicturesFromRtf(html, rtf).matchAll(/src="(.*?)"/g), ([, address]) => address)).toEqual(
    addresses,
  );
});
