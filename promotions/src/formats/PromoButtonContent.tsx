import "./PromoButtonContent.css";

export interface PromoButtonTexts {
  readonly text: string;
  readonly crossedPrice?: string | undefined;
  readonly actualPrice?: string | undefined;
  /** Stands in a second row. */
  readonly infoText?: string | undefined;
}

/** What a button shows that sells something. */
export function PromoButtonContent({ text, crossedPrice, actualPrice, infoText }: PromoButtonTexts) {
  return (
    <span className="promo-button-content">
      <span>
        {text} {crossedPrice && <s>{crossedPrice}</s>} {actualPrice && <b>{actualPrice}</b>}
      </span>
      {infoText && <small>{infoText}</small>}
    </span>
  );
}
