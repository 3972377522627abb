import { parsePictureUrl } from "@zorvy/services-menu";
import type { Promo } from "../records/Promo.ts";
import { useTexts } from "./texts.ts";

/** Returns the text and icon of each benefit. */
export function useBenefits(benefits: Promo["benefits"] = []) {
  const textOf = useTexts();
  return benefits.map(({ text, icon }) => ({ text: textOf(text), icon: parsePictureUrl(icon) }));
}
