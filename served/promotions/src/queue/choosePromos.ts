import type { SelectedPromo } from "../records/Promo.ts";
import { matchesAddress } from "../renderer/savedPromos.ts";

/**
 * Returns the promotions for the current address, one per format, followed by those for other addresses, which are only
 * saved. Promotions that are named in the address, such as "?promo=spring,trial", take precedence.
 */
export function choosePromos(promos: readonly SelectedPromo[], { href, search }: Location): SelectedPromo[] {
  const parameters = new URLSearchParams(search);
  const forced = (parameters.get("flyerbox") || parameters.get("promo") || "").split(",");
  const rankOf = ({ promo }: SelectedPromo) =>
    2 * Number(matchesAddress(promo, href)) + Number(forced.includes(promo.name));
  const chosen: SelectedPromo[] = [];
  for (const next of promos.toSorted((a, b) => rankOf(b) - rankOf(a))) {
    const isShown = matchesAddress(next.promo, href);
    if (!chosen.some(({ promo, format }) => promo.name === next.promo.name || (isShown && format === next.format)))
      chosen.push(next);
  }
  return chosen;
}
