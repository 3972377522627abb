/*
 * Shows in a real window that a Lottie animation with fonts, text, a script address, an id and a
 * class name draws its shape and leaves the rest of the page alone. The promotion is opened first,
 * and the animation is supplied afterwards through the gallery's image store. That order allows
 * the style sheets to be counted before and after.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { describe, expect, test } from "vitest";
import { openPromo } from "../../testing/openPromo.ts";

/**
 * In the Lottie format, `a: 0` marks a property that isn't animated, and `k` holds its value.
 */
const still = (k: unknown) => ({ a: 0, k });
const place = { o: still(100), r: still(0), p: still([50, 50, 0]), a: still([0, 0, 0]), s: still([100, 100, 100]) };
/**
 * Each layer lasts from frame 0 to 30, the full length of the animation, so none is missing
 * because of its timing.
 */
const layer = (ty: number, more: object) => ({ ty, ip: 0, op: 30, st: 0, ks: place, ...more });

/** A malicious animation, which tries to add styles, use the id of an element in the web page, and write text. */
const hostile = {
  ...{ v: "5.7.0", fr: 30, ip: 0, op: 30, w: 100, h: 100 },
  fonts: { list: [{ fName: "own", fFamily: "Inter Variable", fPath: "data:text/css,*{color:red}", origin: 3 }] },
  assets: [{ id: "picture", w: 10, h: 10, u: "", p: "javascript:alert(1)", e: 1 }],
  layers: [
    layer(5, { t: { d: { k: [{ t: 0, s: { f: "own", t: "Words", s: 20, j: 0, tr: 0, lh: 20, fc: [1, 0, 0] } }] } } }),
    layer(2, { refId: "picture" }),
    layer(1, { sw: 50, sh: 50, sc: "#00ff00", ln: "document", cl: "tessel-modal" }),
  ],
};

describe.skipIf(findWindowProblem())("an animation from a service", () => {
  test("draws its shapes and doesn't change anything else in the web page", async () => {
    const window = await openPromo({ format: "cornerPopup", promo: { animationNames: ["hostile"] } });
    await window.find(".promo-corner-popup");
    const styles = await window.evaluate(`document.styleSheets.length`);
    const url = `data:image/lottie+json,${encodeURIComponent(JSON.stringify(hostile))}`;
    const imageStore = { pictures: [], backgrounds: [], backgroundsCss: [], icons: [] };
    const animations = [{ name: "hostile", type: "Lottie", url }];
    await window.evaluate(`gallery.setHost({ imageStore: ${JSON.stringify({ ...imageStore, animations })} })`);
    // The green rectangle comes from the solid layer. Waiting for it proves that the animation was
    // drawn; otherwise the checks below could pass before anything happened.
    await window.find('.promo-animation rect[fill="#00ff00"]');
    expect(await window.evaluate(`document.styleSheets.length`)).toBe(styles);
    // The one match is the page's own `#document`. A layer that kept its `ln` or `cl` would raise
    // the count.
    expect(await window.evaluate(`document.querySelectorAll("#document, .tessel-modal").length`)).toBe(1);
    expect(await window.textOf(".promo-animation")).toBe("");
  });
});
