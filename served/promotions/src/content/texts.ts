import { useContext } from "react";
import type { Promo } from "../records/Promo.ts";
import { TranslationsContext } from "./contexts.ts";

/** The keys of texts that all promotions share, in the keyset "common". */
export const CLOSE_COMMON_TEXT = "Close";
export const AD_PROMO_DISCLAIMER = "adPromoDisclaimer";
export const AD_FOR_DISCLAIMER = "adForDisclaimer";
export const DETAILS_BUTTON_TEXT = "detailsButton";

/**
 * Returns a text of a keyset, or an empty string if it is missing in this language. A text for the top-level domain of
 * the web page takes precedence. Names and texts come from a service, so only own properties are read.
 */
export function getTranslation(
  translations: unknown,
  keysetId: string,
  key: string,
  lang: string,
  tld?: string,
): string {
  const keysets = member(translations, "keysets");
  const keys = member(member(keysets, keysetId) ?? member(keysets, `promo_${keysetId}`), "keys");
  const entry = (tld && member(keys, `${key}_${tld}`)) || member(keys, key);
  const form = member(member(member(entry, "translations"), lang), "form");
  return typeof form === "string" ? form : "";
}

/** Returns whether a promotion has any text in a language. */
export function hasTexts(translations: unknown, promo: Pick<Promo, "keysetId" | "name">, lang: string): boolean {
  const id = promo.keysetId || promo.name;
  const keys = member(member(member(selectTexts(translations, promo), "keysets"), id), "keys");
  return Object.keys(keys ?? {}).some((key) => getTranslation(translations, id, key, lang));
}

/** Returns the texts that a promotion needs, or `undefined` if it has none of its own. */
export function selectTexts(translations: unknown, { keysetId, name }: Pick<Promo, "keysetId" | "name">): unknown {
  const id = keysetId || name;
  const keysets = member(translations, "keysets");
  const own = member(keysets, id) ?? member(keysets, `promo_${id}`);
  return member(own, "keys") && { keysets: { [id]: own, common: member(keysets, "common") } };
}

function member(value: unknown, name: string): unknown {
  return typeof value === "object" && value && Object.hasOwn(value, name)
    ? value[name as keyof typeof value]
    : undefined;
}

/** Returns a function that looks up the promotion's own texts. */
export function useTexts(): (key: string) => string {
  const { translations, keysetId, lang, tld } = useContext(TranslationsContext);
  return (key) => getTranslation(translations, keysetId, key, lang, tld);
}

export function useCommonText(key: string): string {
  const { translations, lang, tld } = useContext(TranslationsContext);
  return getTranslation(translations, "common", key, lang, tld);
}

/** Returns the texts that most formats show, either of a step (starting with 1) or of the whole promotion. */
export function usePromoTranslations(step?: number) {
  const textOf = useTexts();
  const suffix = step ? `_step:${step}` : "";
  return {
    titleText: textOf(`Title${suffix}`),
    descriptionText: textOf(`Description${suffix}`),
    actionButtonText: textOf(`ActionButton${suffix}`),
    cancelButtonText: textOf(`CancelButton${suffix}`),
  };
}

/** The texts of a button with a price. */
export interface PriceTexts {
  readonly text: string;
  readonly crossedPrice: string;
  readonly actualPrice: string;
  readonly infoText: string;
}

export function usePriceTexts(): PriceTexts {
  const textOf = useTexts();
  const commonText = useCommonText("ButtonPriceText");
  return {
    text: textOf("ActionButtonCustomText") || commonText,
    crossedPrice: textOf("ActionButtonCrossedPrice"),
    actualPrice: textOf("ActionButtonActualPrice"),
    infoText: textOf("ActionButtonInfoText"),
  };
}
