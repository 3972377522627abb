import { openTestPage } from "@zorvy/design-system/testing";
import type { DrivenWindow } from "@zorvy/main/testing";
import type { Promo, PromoFormat } from "../records/Promo.ts";
import type { PromoHost } from "../renderer/PromoHost.ts";

/** The promotion to show: an example of the format with changes, and the settings of the page. */
export interface ShownPromo extends Pick<PromoHost, "isTouch" | "isDark" | "uid" | "urls" | "hasSubscription"> {
  format: PromoFormat;
  promo?: Partial<Promo>;
  /** Adds a form. */
  hasForm?: boolean;
  isPersistent?: boolean;
}

/**
 * Opens a page with a text field in place of a document, and shows a promotion on it. `gallery.events` has the reported
 * events: metrics, closing, links ("open"), service actions and payments.
 *
 *     const window = await openPromo({ format: "popup", isDark: true });
 *     await window.press("Escape");
 *     expect(await window.evaluate("gallery.events")).toContain("close / example");
 */
export async function openPromo(
  shown: ShownPromo,
  { lang = "en", width = 1100, height = 700 }: { lang?: "ru" | "en"; width?: number; height?: number } = {},
): Promise<DrivenWindow> {
  const window = await openTestPage("served/promotions/src/testing", lang, width, height);
  await window.evaluate(`gallery.show(${JSON.stringify(shown)})`);
  return window;
}
