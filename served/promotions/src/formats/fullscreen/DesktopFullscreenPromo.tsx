/*
 * Lays out a promotion for a desktop window: logo, title, benefits and up to two buttons on one
 * side, a picture or animation on the other. The hooks turn the `promo` record into texts,
 * pictures and click handlers, and `FullscreenPage` supplies the frame, the background and the
 * close button. Nothing is visible until the promotion is active and the preloading of its
 * background has finished. Clicks go to the handlers from `useActionButton`, which get
 * `onDeactivate` and `onAction` from the caller.
 */
import { useContext } from "react";
import { TranslationsContext } from "../../content/contexts.ts";
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useBackground, useIllustration } from "../../content/pictures.ts";
import { usePriceTexts, usePromoTranslations } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { useBenefits } from "../../content/useBenefits.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { useImagePreload } from "../../content/useImagePreload.ts";
import { useThemeType } from "../../content/useThemeType.ts";
import { Button } from "../../kit/button/Button.tsx";
import { Image } from "../../kit/Image.tsx";
import { Text } from "../../kit/Text.tsx";
import { useDisclaimerText } from "../disclaimer/useDisclaimerText.ts";
import { GraphicsWrapper } from "../graphics/GraphicsWrapper.tsx";
import { LmLogoIcon } from "../logos/LmLogoIcon.tsx";
import { PromoButtonContent } from "../PromoButtonContent.tsx";
import { FullscreenPage } from "./FullscreenPage.tsx";
import "./DesktopFullscreenPromo.css";

/** Languages for which the English logo is used. */
const ENGLISH_LOGO = ["en", "tr", "az", "hy", "ka", "ro", "uz"];

/** A promotion with a list of benefits beside a picture, which covers the window. */
export function DesktopFullscreenPromo({ promo, isActive = false, onDeactivate, onAction }: FormatProps) {
  // The language only selects the logo here: "tr" is in `ENGLISH_LOGO` and gets the English one,
  // while a language outside that list gets the Russian one.
  const { lang } = useContext(TranslationsContext);
  const { titleText, cancelButtonText } = usePromoTranslations();
  const priceTexts = usePriceTexts();
  // An empty result leaves out the whole `<ul>`, so that no empty list remains in the page.
  const benefits = useBenefits(promo.benefits);
  // Computed even if the disclaimer is hidden, because hooks must run in the same order on every
  // render. `promo.isDisclaimerVisible` decides further down.
  const disclaimer = useDisclaimerText(promo.erid);
  const themeType = useThemeType();
  const background = useBackground(promo.backgroundNames, promo.background).image;
  // Keeps the page hidden until the background is there, so that it doesn't pop in later. A
  // picture that fails to load must also end the wait, or the promotion would never appear; the
  // window test covers this.
  const isReady = useImagePreload(background);
  const image = useIllustration(promo, promo.illustration);
  const animation = useAnimation(promo.animationNames);

  // A button that isn't in use counts as absent. The main button then takes both its action and
  // its view from the promotion itself.
  const left = promo.leftButton?.isInUse ? promo.leftButton : undefined;
  const right = promo.rightButton?.isInUse ? promo.rightButton : undefined;
  const actOnMain = useActionButton({ action: left ?? promo, onDeactivate, onAction });
  // There is no fallback to `promo` here, so the action can be undefined. Whether the second
  // button is shown depends only on `cancelButtonText`.
  const actOnSecond = useActionButton({ action: right, onDeactivate, onAction });
  // Spread into `FullscreenPage` as a whole, so that Escape closes this format as well as the
  // close button. `TouchPage` passes on only the handler of the button.
  const closing = useCommonPromoActions(onDeactivate);

  return (
    <FullscreenPage
      {...closing}
      promo={promo}
      format="fullscreen"
      title={titleText}
      visible={isActive && isReady}
      background={background}
      closeTestId="promofullscreen-CloseButton"
    >
      <div className="promo-fullscreen-content">
        <div className="promo-fullscreen-benefits">
          <LmLogoIcon lang={ENGLISH_LOGO.includes(lang) ? "en" : "ru"} themeType={themeType} />
          <Text as="h1" typography="headline-l" weight="bold">
            {titleText}
          </Text>
          {benefits.length > 0 && (
            <ul>
              {benefits.map(({ icon, text }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: they never change
                <li key={index}>
                  <Image src={icon} />
                  <Text typography="subheader-m">{text}</Text>
                </li>
              ))}
            </ul>
          )}
          <div className="promo-fullscreen-buttons">
            <Button
              size="xxl"
              view={left?.view || promo.actionButtonView || "premium"}
              data-test-id="promofullscreen-ActionButton"
              onClick={actOnMain}
            >
              <PromoButtonContent {...priceTexts} />
            </Button>
            {cancelButtonText && (
              <Button
                size="xxl"
                view={right?.view || promo.secondaryButtonView || "clear"}
                data-test-id="promofullscreen-SecondaryButton"
                onClick={actOnSecond}
              >
                {cancelButtonText}
              </Button>
            )}
          </div>
        </div>
        <GraphicsWrapper className="promo-fullscreen-graphics" image={image} animation={animation} />
      </div>
      {promo.isDisclaimerVisible && (
        <Text as="p" className="promo-fullscreen-disclaimer" typography="body-short-s" weight="medium" align="center">
          {disclaimer}
        </Text>
      )}
    </FullscreenPage>
  );
}
