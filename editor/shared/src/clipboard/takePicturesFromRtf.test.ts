import { expect, test } from "vitest";
import { takePicturesFromRtf } from "./takePicturesFromRtf.ts";

const picture = String.raw`{\*\shppict{\pict{\*\picprop}\picw1\pngblip
8950
4e47}}{\nonshppict{\pict\wmetafile8 0100}}`;
const jpeg = String.raw`{\pict\jpegblip\bliptag-12{\*\blipuid 00ff} ffd8}`;
const file = '<img src="file:///tmp/a.png" width="5">';

test.each([
  [
    "takes them in their order",
    file + file,
    picture + jpeg,
    ["data:image/png;base64,iVBORw==", "data:image/jpeg;base64,/9g="],
  ],
  [
    "leaves those from the web",
    `<img src="https://x/a">${file}`,
    picture + jpeg,
    ["https://x/a", "data:image/jpeg;base64,/9g="],
  ],
  ["takes none where some are missing", file + file, picture, ["file:///tmp/a.png", "file:///tmp/a.png"]],
])("%s", (_, html, rtf, addresses) => {
  expect(Array.from(takePicturesFromRtf(html, rtf).matchAll(/src="(.*?)"/g), ([, address]) => address)).toEqual(
    addresses,
  );
});
