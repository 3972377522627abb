/*
 * Fills a `Drawer` with the touch variant of a promotion: background, disclaimer, picture, texts,
 * buttons and a cross. The drawer opens only when the promotion is visible and its background has
 * been preloaded. The buttons run their actions through `useActionButton`, whereas the cross and
 * the drawer's own closing gestures go through `leave`, each with its own callback.
 */
import { useContext } from "react";
import { ThemeContext } from "../../content/contexts.ts";
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useBackground, useIllustration } from "../../content/pictures.ts";
import { usePriceTexts, usePromoTranslations } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { useImagePreload } from "../../content/useImagePreload.ts";
import { useVisibility } from "../../content/useVisibility.ts";
import { Button } from "../../kit/button/Button.tsx";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Image } from "../../kit/Image.tsx";
import { Text } from "../../kit/Text.tsx";
import "../background.css";
import { CloseButton } from "../CloseButton.tsx";
import { Disclaimer } from "../disclaimer/Disclaimer.tsx";
import { GraphicsWrapper } from "../graphics/GraphicsWrapper.tsx";
import { PromoButtonContent } from "../PromoButtonContent.tsx";
import { Drawer } from "./Drawer.tsx";
import "./DrawerPromo.css";

/** Replaces a popup on touch screens. The left button of the promotion is the main one. */
export function DrawerPromo({ promo, isActive, onDeactivate, onAction }: FormatProps) {
  const { theme } = useContext(ThemeContext);
  // `cancelButtonText` decides whether there is a second button, and with it whether the main one
  // gets the width "max". The title names the drawer for screen readers, or else the description
  // does.
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations();
  // Shown if `promo.priceButton` is set. The flag belongs to the promotion here, not to the left
  // button as in `CornerPopupPromo`.
  const priceTexts = usePriceTexts();
  // A button that isn't in use is treated like a missing one, so its action and view are ignored.
  const mainButton = promo.leftButton?.isInUse ? promo.leftButton : undefined;
  const secondButton = promo.rightButton?.isInUse ? promo.rightButton : undefined;
  // Without a left button in use, the promotion itself supplies the action. The view follows the
  // same choice: with `leftButton.isInUse` false, it comes from `promo.actionButtonView`, or is
  // "brand" if that is missing too.
  const clickMain = useActionButton({ action: mainButton ?? promo, onDeactivate, onAction });
  // The action can be `undefined` while the button is still drawn because it has a text. Touching
  // it then closes the drawer and is reported as a click on the cancel button, which the window
  // test relies on.
  const clickSecond = useActionButton({ action: secondButton, onDeactivate, onAction });
  // The two callbacks differ in what they report: `onClose` stands for pulling the drawer out or
  // touching the backdrop, `onCloseButtonClick` for the cross.
  const { onClose, onCloseButtonClick } = useCommonPromoActions(onDeactivate);
  const image = useIllustration(promo, promo.illustrationTouch);
  const animation = useAnimation(promo.animationNames);
  const background = useBackground(promo.backgroundNames, promo.backgroundTouch).image;
  // Keeps the drawer from sliding in while its background is still loading.
  const isReady = useImagePreload(background);
  const [isShown, leave] = useVisibility(isActive);

  return (
    <Drawer
      isOpen={isShown && isReady}
      onClose={() => leave(onClose)}
      label={titleText || descriptionText}
      className={cnTheme(theme)}
    >
      <div className="promo-drawer" data-promo-name={promo.name} data-test-id="promopopup">
        {background && <Image {...background} className="promo-background" />}
        {promo.isDisclaimerVisible && (
          <Disclaimer promoFormat="popup" erid={promo.erid} popupDirection={["top-start", "top", "top-end"]} />
        )}
        <GraphicsWrapper className="promo-drawer-picture" animation={animation} image={image} />
        <div className="promo-drawer-texts">
          {titleText && (
            <Text as="h2" typography="subheader-m" weight="bold" align="center">
              {titleText}
            </Text>
          )}
          {descriptionText && (
            <Text as="p" typography="body-short-m" align="center">
              {descriptionText}
            </Text>
          )}
        </div>
        <div className="promo-drawer-buttons">
          <Button
            size="xxl"
            view={(mainButton ? mainButton.view : promo.actionButtonView) ?? "brand"}
            width={cancelButtonText ? "max" : undefined}
            data-test-id="promopopup-ActionButton"
            onClick={clickMain}
          >
            {promo.priceButton ? <PromoButtonContent {...priceTexts} /> : actionButtonText}
          </Button>
          {cancelButtonText && (
            <Button
              size="xxl"
              view={secondButton?.view ?? "clear"}
              width="max"
              data-test-id="promopopup-CancelButton"
              onClick={clickSecond}
            >
              {cancelButtonText}
            </Button>
          )}
        </div>
        <CloseButton testId="promopopup-CloseButton" onClick={() => leave(onCloseButtonClick)} />
      </div>
    </Drawer>
  );
}
