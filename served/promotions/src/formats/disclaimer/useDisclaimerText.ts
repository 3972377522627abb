import { AD_PROMO_DISCLAIMER, useCommonText } from "../../content/texts.ts";

/** Returns what says that a promotion is an advertisement, and under which id it is registered. */
export function useDisclaimerText(erid: string | undefined): string {
  const text = useCommonText(AD_PROMO_DISCLAIMER);
  return erid ? `${text} erid: ${erid}` : text;
}
