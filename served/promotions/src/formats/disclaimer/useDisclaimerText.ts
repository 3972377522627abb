import { AD_PROMO_DISCLAIMER, useCommonText } from "../../content/texts.ts";

/** Returns the legal text of an advertisement, with its registration id. */
export function useDisclaimerText(erid: string | undefined): string {
  const text = useCommonText(AD_PROMO_DISCLAIMER);
  return erid ? `${text} erid: ${erid}` : text;
}
