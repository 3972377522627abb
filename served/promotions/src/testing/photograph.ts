/**
 * Takes screenshots of promotions in English with a light theme, and in Russian with a dark one:
 *
 * node scripts/run.mjs served/promotions/src/testing/photograph.ts FOLDER [popup touch:popup touch:form:ad:fullscreen
 * …]
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { examplePromos } from "../records/examplePromos.ts";
import type { PromoFormat } from "../records/Promo.ts";
import { openPromo } from "./openPromo.ts";

const [folder = "promotions", ...chosen] = process.argv.slice(2);
mkdirSync(folder, { recursive: true });
/**
 * This promotion isn't photographed; its page provides the session through which reduced motion is
 * set.
 */
const page = await openPromo({ format: "topline" });
// Disables animations.
await (await page.session()).ask("Emulation.setEmulatedMedia", {
  features: [{ name: "prefers-reduced-motion", value: "reduce" }],
});
for (const name of chosen.length ? chosen : Object.keys(examplePromos)) {
  // The format has to be the last word, while the others may be in any order: `touch:form:popup`
  // sets `isTouch` and `hasForm`, and its light screenshot is `touch-form-popup-light.png`.
  const words = name.split(":");
  const [isTouch, hasForm, isAd] = ["touch", "form", "ad"].map((word) => words.includes(word));
  const shown = {
    format: words.at(-1) as PromoFormat,
    promo: isAd ? { isDisclaimerVisible: true, erid: "2Vtzq" } : {},
    isTouch: isTouch!,
    hasForm: hasForm!,
  };
  const size = isTouch ? { width: 390, height: 750 } : {};
  for (const [lang, isDark] of [["en", false] as const, ["ru", true] as const]) {
    const window = await openPromo({ ...shown, isDark }, { lang, ...size });
    // Images that aren't displayed are skipped, because the browser may put off loading them and
    // the wait might not end.
    await window.waitFor(`[...document.images].every((image) => image.complete || !image.checkVisibility())`);
    await window.screenshot(join(folder, `${words.join("-")}-${isDark ? "dark" : "light"}.png`));
  }
}
// Ends the process even if something, such as an open connection, would keep it running.
process.exit();
