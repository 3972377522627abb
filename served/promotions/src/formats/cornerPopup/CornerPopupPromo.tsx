/*
 * Draws the promotion as an `<aside>` from texts, pictures and click handlers that the hooks
 * collect, leaving out the title, description or buttons that have no text. If `useLeadForm`
 * returns a form, its fields appear and the main button sends the form instead of running the
 * action of the left button. The cross hides the popup through local state and also reports the
 * closing through `onCloseButtonClick`. The other buttons leave the hiding to their handlers and
 * to `isActive`.
 */
import { classNames } from "@zorvy/design-system";
import { Region } from "@zorvy/editor-shared";
import { useContext, useState } from "react";
import { ThemeContext } from "../../content/contexts.ts";
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useIllustration } from "../../content/pictures.ts";
import { usePriceTexts, usePromoTranslations } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { useLeadForm } from "../../content/useLeadForm.ts";
import { Button } from "../../kit/button/Button.tsx";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Text } from "../../kit/Text.tsx";
import { CloseButton } from "../CloseButton.tsx";
import { LeadFields } from "../form/LeadFields.tsx";
import { GraphicsWrapper } from "../graphics/GraphicsWrapper.tsx";
import { PromoButtonContent } from "../PromoButtonContent.tsx";
import "./cornerPopup.css";

/** A small promotion in a corner, which doesn't block the page. The left button is the main one. */
export function CornerPopupPromo({ promo, isActive, onDeactivate, onAction }: FormatProps) {
  const { theme } = useContext(ThemeContext);
  // Either button can be missing, hence the optional chaining below and "brand" as the view of
  // last resort. Whether a button is drawn depends on its text, not on these objects.
  const { leftButton, rightButton } = promo;
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations();
  // Replaces the text of the main button if `leftButton.priceButton` is set. The button still
  // needs a non-empty `actionButtonText` to be drawn at all.
  const priceTexts = usePriceTexts();
  const image = useIllustration(promo, promo.illustration);
  const animation = useAnimation(promo.animationNames);
  // Can be `undefined`: `LeadFields` then draws nothing, and the main button is never disabled.
  const form = useLeadForm("cornerPopup", { promo, onDeactivate, onAction });
  // Created even if a form takes over the main button, because hooks can't be called
  // conditionally.
  const handleMainClick = useActionButton({ action: leftButton, onDeactivate, onAction });
  const handleSecondClick = useActionButton({ action: rightButton, onDeactivate, onAction });
  const { onCloseButtonClick } = useCommonPromoActions(onDeactivate);
  const [wasClosed, setClosed] = useState(false);
  const close = () => {
    setClosed(true);
    onCloseButtonClick();
  };

  // This has to stay below all the hooks, since React needs the same hooks in each render.
  // `wasClosed` is never reset, so a popup closed by its cross stays hidden until it is mounted
  // anew, even if `isActive` is still true.
  if (!isActive || wasClosed) return null;
  return (
    <aside
      data-region={Region.Promotion}
      className={classNames("promo-corner-popup", cnTheme(theme))}
      aria-label={titleText}
    >
      <GraphicsWrapper image={image} animation={animation} className="promo-corner-popup-graphics" />
      {titleText && (
        <Text as="h2" typography="subheader-m" weight="medium">
          {titleText}
        </Text>
      )}
      {descriptionText && (
        <Text as="p" typography="body-short-m">
          {descriptionText}
        </Text>
      )}
      <LeadFields form={form} />
      <div className="promo-corner-popup-buttons">
        {actionButtonText && (
          <Button
            size={leftButton?.priceButton ? "xxl" : "m"}
            view={leftButton?.view ?? "brand"}
            disabled={form && !form.canSend}
            data-test-id="promopopup-LeftButton"
            onClick={form ? form.send : handleMainClick}
          >
            {leftButton?.priceButton ? <PromoButtonContent {...priceTexts} /> : actionButtonText}
          </Button>
        )}
        {cancelButtonText && (
          <Button view={rightButton?.view ?? "brand"} data-test-id="promopopup-RightButton" onClick={handleSecondClick}>
            {cancelButtonText}
          </Button>
        )}
      </div>
      <CloseButton testId="promopopup-CloseButton" size="s" iconSize="xs" onClick={close} />
    </aside>
  );
}
