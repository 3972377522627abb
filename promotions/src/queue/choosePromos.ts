import type { SelectedPromo } from "../records/Promo.ts";
import { suitsAddress } from "../renderer/savedPromos.ts";

/**
 * The promotions that a page shows: one of each format, the earlier ones first. The page's address may name some that come
 * before all others, as "?promo=spring,trial". Those for other addresses only get what is left.
 */
export function choosePromos(promos: readonly SelectedPromo[], { href, search }: Location): SelectedPromo[] {
  const parameters = new URLSearchParams(search);
  const forced = (parameters.get("flyerbox") || parameters.get("promo") || "").split(",");
  const rankOf = ({ promo }: SelectedPromo) =>
    2 * Number(suitsAddress(promo, href)) + Number(forced.includes(promo.name));
  const chosen: SelectedPromo[] = [];
  for (const next of promos.toSorted((a, b) => rankOf(b) - rankOf(a))) {
    if (!chosen.some(({ promo, format }) => format === next.format || promo.name === next.promo.name))
      chosen.push(next);
  }
  return chosen;
}
