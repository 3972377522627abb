/*
 * Renders a promotion as a section beside the page instead of a modal dialog. Hooks turn the
 * record into texts, pictures and click handlers, while useVisibility and useImagePreload together
 * decide when the panel appears; until then it is rendered but inert. The buttons call their
 * handlers directly, whereas the cross hands its handler to leave. If there is a form, its send
 * takes the place of the first button's action.
 */
import { classNames } from "@zorvy/design-system";
import { Region } from "@zorvy/editor-shared";
import { useContext } from "react";
import { ImagesContext, ThemeContext } from "../../content/contexts.ts";
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useBackground, useIllustration } from "../../content/pictures.ts";
import { safeGradient } from "../../content/safeStyle.ts";
import { usePriceTexts, usePromoTranslations } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { useBenefits } from "../../content/useBenefits.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { useImagePreload } from "../../content/useImagePreload.ts";
import { useLeadForm } from "../../content/useLeadForm.ts";
import { useThemeType } from "../../content/useThemeType.ts";
import { useVisibility } from "../../content/useVisibility.ts";
import { Button } from "../../kit/button/Button.tsx";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Image } from "../../kit/Image.tsx";
import { Text } from "../../kit/Text.tsx";
import "../background.css";
import { CloseButton } from "../CloseButton.tsx";
import { Disclaimer } from "../disclaimer/Disclaimer.tsx";
import { LeadFields } from "../form/LeadFields.tsx";
import { GraphicsWrapper } from "../graphics/GraphicsWrapper.tsx";
import { PromoButtonContent } from "../PromoButtonContent.tsx";
import "./SideSheetPromo.css";

/** A panel at the right edge of the window, which doesn't block the page. Only its own buttons close it. */
export function SideSheetPromo({ promo, isActive, onDeactivate, onAction }: FormatProps) {
  const { theme } = useContext(ThemeContext);
  const { firstButton, secondButton } = promo;
  // If there are any, they replace the description. Their texts serve as React keys, so they must
  // differ from each other.
  const benefits = useBenefits(promo.benefits);
  // The cancel text alone decides whether the second button is rendered; its record only adds the
  // view and the action. Without a title, the description names the section for screen readers.
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations();
  // Shown in the first button instead of actionButtonText if that button is a price button.
  const priceTexts = usePriceTexts();
  // The handler for Escape and outside clicks is left out on purpose, because the page stays
  // usable and must not close the sheet.
  const { onCloseButtonClick } = useCommonPromoActions(onDeactivate);
  // Unused while there is a form, but the hook must run in each render all the same.
  const clickFirst = useActionButton({ action: firstButton, onDeactivate, onAction });
  const clickSecond = useActionButton({ action: secondButton, onDeactivate, onAction });
  const form = useLeadForm("sideSheet", { promo, onDeactivate, onAction });
  // Passes only the picture names, so the hook sees no other field of the record. The popup and
  // the tooltip pass the whole promotion.
  const image = useIllustration({ pictureNames: promo.pictureNames }, promo.illustration);
  const animation = useAnimation(promo.animationNames);
  const background = useBackground(promo.backgroundNames, promo.background);
  // Takes precedence over the background colour, which is used only if this is undefined.
  const gradient = useGradient(promo.backgroundCssNames);
  // Holds the sheet back until the background image is ready, so that it doesn't appear without
  // it.
  const isReady = useImagePreload(background.image);
  // The cross passes its close handler to leave instead of calling it, so the hook determines when
  // the promotion is deactivated.
  const [isShown, leave] = useVisibility(isActive);
  // Sets both data-visible and inert. While it is false, the section is in the document, but can't
  // be focused or clicked.
  const isVisible = isShown && isReady;

  return (
    <section
      data-region={Region.Promotion}
      className={classNames("promo-side-sheet", cnTheme(theme))}
      style={{ background: gradient ?? background.color }}
      aria-label={titleText || descriptionText}
      data-visible={isVisible}
      inert={!isVisible}
      data-promo-name={promo.name}
      data-test-id="promosideSheet"
    >
      {background.image && <Image {...background.image} className="promo-background" />}
      <div className="promo-side-sheet-content">
        {promo.isDisclaimerVisible && (
          <Disclaimer promoFormat="popup" erid={promo.erid} popupDirection={["top-start", "top", "top-end"]} />
        )}
        <GraphicsWrapper className="promo-side-sheet-picture" animation={animation} image={image} />
        {titleText && (
          <Text as="h2" typography="headline-xs" weight="medium">
            {titleText}
          </Text>
        )}
        {benefits.length ? (
          <ul className="promo-side-sheet-benefits">
            {benefits.map(({ text, icon }) => (
              <li key={text}>
                <Image src={icon} />
                <Text typography="body-short-l" weight="medium">
                  {text}
                </Text>
              </li>
            ))}
          </ul>
        ) : (
          <Text as="p" typography="body-short-xl" color="secondary" align="center">
            {descriptionText}
          </Text>
        )}
        <LeadFields form={form} />
        <div className="promo-side-sheet-buttons" data-one-line={promo.oneLineButtons}>
          <Button
            size="xxl"
            view={firstButton?.view}
            width="max"
            disabled={form && !form.canSend}
            data-test-id="promosideSheet-ActionButton"
            onClick={form ? form.send : clickFirst}
          >
            {firstButton?.priceButton ? <PromoButtonContent {...priceTexts} /> : actionButtonText}
          </Button>
          {cancelButtonText && (
            <Button
              size="xxl"
              view={secondButton?.view}
              width="max"
              data-test-id="promosideSheet-ActionButton"
              onClick={clickSecond}
            >
              {cancelButtonText}
            </Button>
          )}
        </div>
      </div>
      <CloseButton
        testId="promosideSheet-CloseButton"
        size="s"
        view="default"
        onClick={() => leave(onCloseButtonClick)}
      />
    </section>
  );
}

/** Returns the background gradient, which the service provides as CSS. */
function useGradient(names: readonly string[] = []): string | undefined {
  const { backgroundsCss } = useContext(ImagesContext).imageStore;
  // The store may hold the same name once for each theme, so the name alone doesn't identify an
  // entry.
  const themeType = useThemeType();
  // The first match in the order of the store wins, not in the order of the names: for the names a
  // and b and a store that lists b before a, both for the current theme, the result is b. Without
  // names nothing matches, and safeGradient receives undefined.
  return safeGradient(backgroundsCss.find(({ name = "", theme }) => names.includes(name) && theme === themeType)?.css);
}
