/*
 * Shows a text with an optional struck-through price, a bold actual price and a small note,
 * leaving out those that are empty.
 */
import type { PriceTexts } from "../content/texts.ts";
import "./PromoButtonContent.css";

/** The contents of a button with a price. */
export function PromoButtonContent({ text, crossedPrice, actualPrice, infoText }: PriceTexts) {
  return (
    <span className="promo-button-content">
      <span>
        {text} {crossedPrice && <s>{crossedPrice}</s>} {actualPrice && <b>{actualPrice}</b>}
      </span>
      {infoText && <small>{infoText}</small>}
    </span>
  );
}
