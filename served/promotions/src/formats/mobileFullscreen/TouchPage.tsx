/*
 * Arranges the pictures, texts and buttons of a phone promotion inside `FullscreenPage`. The
 * callers prepare the texts and click handlers, while this component looks up the background and
 * the price texts itself. The disclaimer and the pagination go into the header, which stays in
 * place while the body scrolls. Promotions with one step leave out `step`; those with several pass
 * a new one to change the page.
 */
import { classNames } from "@zorvy/design-system";
import type { ReactNode } from "react";
import { type AnimationSource, type ImageSources, useBackground } from "../../content/pictures.ts";
import { usePriceTexts } from "../../content/texts.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { Button, type ButtonProps } from "../../kit/button/Button.tsx";
import { greyPlaceholder, Image } from "../../kit/Image.tsx";
import { Text } from "../../kit/Text.tsx";
import type { Promo } from "../../records/Promo.ts";
import { Disclaimer } from "../disclaimer/Disclaimer.tsx";
import { FullscreenPage } from "../fullscreen/FullscreenPage.tsx";
import { AnimationPlayer } from "../graphics/AnimationPlayer.tsx";
import { Pagination } from "../Pagination.tsx";
import { PromoButtonContent } from "../PromoButtonContent.tsx";
import "./TouchPage.css";

/**
 * `isPriceButton` and `isDisabled` have an effect only on the main button. The second one shows
 * its text and is always enabled.
 */
export interface TouchButton {
  text: string;
  /**
   * If it is missing or empty, the main button is "brand" and the second one "clear".
   */
  view?: string | undefined;
  /** Whether the button shows the price instead of its text. */
  isPriceButton?: boolean | undefined;
  isDisabled?: boolean | undefined;
  testId: string;
  /**
   * Has to close the promotion itself if the click should do so, because `TouchPage` adds nothing
   * to it.
   */
  onClick: ButtonProps["onClick"];
}

export interface TouchPageProps {
  promo: Promo;
  format: "fullscreen" | "multistepFullscreen";
  /**
   * Undefined counts as inactive, since the page is visible only if this is exactly true.
   */
  isActive: boolean | undefined;
  /**
   * Used here for the close button only. The handlers of the other buttons have to bring their own
   * way of closing.
   */
  onDeactivate: () => void;
  /** The current step, starting with 1. */
  step?: number;
  /**
   * Has no effect without `step`, because the pagination is then left out.
   */
  totalSteps?: number;
  closeTestId: string;

  /**
   * Gets the class for upright screens only if there is also a landscape picture. A picture on its
   * own has no such class, so that it isn't limited to one orientation.
   */
  image: ImageSources | undefined;
  /** Replaces `image` in landscape orientation. */
  imageLandscape: ImageSources | undefined;
  /**
   * Drawn after the pictures and in addition to them, not instead of them.
   */
  animation: AnimationSource | undefined;
  /**
   * Also the accessible name of the modal. If it is empty, the heading is left out and the name of
   * the promotion serves as the label.
   */
  title: string;
  description: string;
  mainButton: TouchButton | undefined;
  /** Hidden if its text is empty. */
  secondButton: TouchButton | undefined;
  /** Shown between the text and the buttons. */
  children?: ReactNode;
}

/**
 * The layout of promotions that cover the screen of a phone, with a picture, text and buttons. Only the buttons close
 * it.
 */
export function TouchPage(props: TouchPageProps) {
  // `step` has to start with 1, because React would print a 0 in the header as text. It is also
  // the key of the graphics: going from 1 to 2 creates them anew, while without steps they stay
  // mounted.
  const { promo, format, step, totalSteps = 0, image, imageLandscape, animation, title, description } = props;
  const { mainButton, secondButton } = props;
  // Takes only the handler of the close button. Passing on the whole result, as the desktop format
  // does, would let Escape close the page, even while the user is filling in a form.
  const { onCloseButtonClick } = useCommonPromoActions(props.onDeactivate);
  // Unlike the desktop format, this one doesn't wait for the background, so the page appears as
  // soon as it is active.
  const background = useBackground(promo.backgroundNames, promo.backgroundTouch).image;
  // Fetched for each page because it is a hook, but used only if the main button shows the price.
  const priceTexts = usePriceTexts();
  return (
    <FullscreenPage
      {...{ promo, format, title, background, onCloseButtonClick }}
      visible={props.isActive === true}
      closeTestId={props.closeTestId}
      header={
        <>
          {promo.isDisclaimerVisible && (
            <Disclaimer
              promoFormat={format}
              erid={promo.erid}
              popupDirection={["bottom-end", "bottom", "bottom-start"]}
            />
          )}
          {step && <Pagination totalSteps={totalSteps} currentStep={step} />}
        </>
      }
    >
      <div className="promo-touch">
        {/* The key prevents the pictures of the previous step from staying until the new ones have loaded. */}
        <div className="promo-touch-graphics" key={step}>
          {image && (
            <Image {...image} stub={greyPlaceholder} className={classNames(imageLandscape && "promo-touch-upright")} />
          )}
          {imageLandscape && (
            <Image {...imageLandscape} stub={greyPlaceholder} className={classNames(image && "promo-touch-across")} />
          )}
          {animation && <AnimationPlayer {...animation} />}
        </div>
        <div className="promo-touch-footer">
          {title && (
            <Text as="h1" typography="subheader-l" weight="medium">
              {title}
            </Text>
          )}
          {description && (
            <Text as="p" typography="body-long-m">
              {description}
            </Text>
          )}
          {props.children}
          <div className="promo-touch-buttons">
            {mainButton && (
              <Button
                size="xxl"
                view={mainButton.view || "brand"}
                disabled={mainButton.isDisabled}
                data-test-id={mainButton.testId}
                onClick={mainButton.onClick}
              >
                {mainButton.isPriceButton ? <PromoButtonContent {...priceTexts} /> : mainButton.text}
              </Button>
            )}
            {secondButton?.text && (
              <Button
                size="xxl"
                view={secondButton.view || "clear"}
                data-test-id={secondButton.testId}
                onClick={secondButton.onClick}
              >
                {secondButton.text}
              </Button>
            )}
          </div>
        </div>
      </div>
    </FullscreenPage>
  );
}
