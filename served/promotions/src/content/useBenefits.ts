import { pictureAddress } from "@zorvy/services-menu";
import type { Promo } from "../records/Promo.ts";
import { useTexts } from "./texts.ts";

/** Returns what is good about something, line by line. */
export function useBenefits(benefits: Promo["benefits"] = []) {
  const textOf = useTexts();
  return benefits.map(({ text, icon }) => ({ text: textOf(text), icon: pictureAddress(icon) }));
}
