/*
 * Checks `parseLottie` without a window: what it drops from an animation, what it keeps, and how
 * it rewrites the addresses of pictures. Both tests compare the parsed result with plain objects.
 */
import { expect, test } from "vitest";
import { parseLottie } from "./parseLottie.ts";

/**
 * Relative addresses are resolved against the folder of this file, so "img/" and "a.png" become
 * "promo/img/a.png" on the same server.
 */
const ADDRESS = "https://cdn.example/promo/star.json";
const parse = (animation: object) => parseLottie(JSON.stringify(animation), ADDRESS);

test("everything that could affect the rest of the web page is removed from an animation", () => {
  // The nested `ty` values are strings and must survive, because only the entries of `layers` are
  // checked for their type.
  const shape = { ty: 4, shapes: [{ ty: "gr", it: [{ ty: "sh" }] }] };
  expect(
    parse({
      w: 100,
      fonts: { list: [{ fName: "f", fFamily: "Inter Variable", fPath: "https://evil.example/f.css", origin: 1 }] },
      segments: [{ time: 1 }],
      layers: [
        { ...shape, ln: "editor", cl: "tessel-modal" },
        { ty: 5, ind: 2, t: { d: {} } },
        { ty: 6, refId: "sound" },
        { ty: 1, sc: "#12ab34" },
        { ty: 1, sc: "url(https://evil.example/#a)" },
      ],
    }),
  ).toEqual({
    w: 100,
    layers: [shape, { ty: 3, ind: 2, t: { d: {} } }, { ty: 3, refId: "sound" }, { ty: 1, sc: "#12ab34" }, { ty: 1 }],
  });
});

test.each([
  ["a picture in a folder beside the animation", { u: "img/", p: "a.png" }, "https://cdn.example/promo/img/a.png"],
  ["an embedded picture", { u: "", p: "data:image/png;base64,AA", e: 1 }, "data:image/png;base64,AA"],
  ["a script", { p: "javascript:alert(1)", e: 1 }, ""],
  ["a page without encryption", { p: "http://evil.example/a.png" }, ""],
  ["data that isn't a picture", { p: "data.json", t: 3 }, "https://cdn.example/promo/data.json"],
])("the address of %s is validated", (_, asset, p) => {
  // `e` is 1 in each case, since `p` already includes the folder and the player mustn't add it
  // again.
  expect(parse({ assets: [{ id: "a", ...asset }] })).toMatchObject({ assets: [{ p, e: 1, t: undefined }] });
});
