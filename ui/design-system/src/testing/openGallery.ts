import type { Locale } from "@zorvy/i18n";
import type { DrivenWindow } from "@zorvy/main/testing";
import { openTestPage } from "./openTestPage.ts";

/** Loads the gallery again in its window, with the focus in the simulated document. */
export async function openGallery(
  locale?: Locale,
  width?: number,
  height?: number,
  scale?: number,
): Promise<DrivenWindow> {
  const window = await openTestPage("ui/design-system/src/testing", locale, width, height, scale);
  await window.click("#document");
  return window;
}
