/**
 * Takes pictures of promotions, to look at them: node scripts/run.mjs promotions/src/testing/photograph.ts FOLDER [popup touch:popup …]
 * Each is shown in English and light, and in Russian and dark.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import type { PromoFormat } from "../records/Promo.ts";
import { examples } from "./examples.ts";
import { openPromo } from "./openPromo.ts";

const [folder = "promotions", ...chosen] = process.argv.slice(2);
mkdirSync(folder, { recursive: true });
for (const name of chosen.length ? chosen : Object.keys(examples)) {
  const isTouch = name.startsWith("touch:");
  const format = name.replace("touch:", "") as PromoFormat;
  const size = isTouch ? { width: 390, height: 750 } : {};
  for (const [lang, isDark] of [
    ["en", false],
    ["ru", true],
  ] as const) {
    const window = await openPromo({ format, isTouch, isDark }, { lang, ...size });
    // Whatever moves in is there then.
    await window.waitFor(
      `["", "1"].includes(document.querySelector(".Drawer")?.style.getPropertyValue("--open-part") ?? "")`,
    );
    await window.waitFor(
      `document.getAnimations().every(({ effect }) => effect.getComputedTiming().endTime === Infinity)`,
    );
    await window.waitFor(`[...document.images].every((image) => image.complete)`);
    await window.screenshot(join(folder, `${name.replace(":", "-")}-${isDark ? "dark" : "light"}.png`));
  }
}
process.exit();
