import type { SelectedPromo } from "../records/Promo.ts";
import { suitsAddress } from "../renderer/savedPromos.ts";

/**
 * The promotions that a page shows: one of each format, the earlier ones first. The page's address may name some that
 * come before all others, as "?promo=spring,trial". All those for other addresses follow: the page only keeps them.
 */
export function choosePromos(promos: readonly SelectedPromo[], { href, search }: Location): SelectedPromo[] {
  const parameters = new URLSearchParams(search);
  const forced = (parameters.get("flyerbox") || parameters.get("promo") || "").split(",");
  const rankOf = ({ promo }: SelectedPromo) =>
    2 * Number(suitsAddress(promo, href)) + Number(forced.includes(promo.name));
  const chosen: SelectedPromo[] = [];
  for (const next of promos.toSorted((a, b) => rankOf(b) - rankOf(a))) {
    const isShown = suitsAddress(next.promo, href);
    if (!chosen.some(({ promo, format }) => promo.name === next.promo.name || (isShown && format === next.format)))
      chosen.push(next);
  }
  return chosen;
}
