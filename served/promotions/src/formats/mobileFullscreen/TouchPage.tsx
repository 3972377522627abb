import { classNames } from "@zorvy/design-system";
import type { ReactNode } from "react";
import { type AnimationSource, type ImageSources, useBackground } from "../../content/pictures.ts";
import { usePriceTexts } from "../../content/texts.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { Button, type ButtonProps } from "../../kit/button/Button.tsx";
import { greyStub, Image } from "../../kit/Image.tsx";
import { Text } from "../../kit/Text.tsx";
import type { Promo } from "../../records/Promo.ts";
import { Disclaimer } from "../disclaimer/Disclaimer.tsx";
import { FullscreenPage } from "../fullscreen/FullscreenPage.tsx";
import { AnimationPlayer } from "../graphics/AnimationPlayer.tsx";
import { Pagination } from "../Pagination.tsx";
import { PromoButtonContent } from "../PromoButtonContent.tsx";
import "./TouchPage.css";

export interface TouchButton {
  text: string;
  view?: string | undefined;
  /** Whether it names the price in place of its text. */
  isPriceButton?: boolean | undefined;
  isDisabled?: boolean | undefined;
  testId: string;
  onClick: ButtonProps["onClick"];
}

export interface TouchPageProps {
  promo: Promo;
  format: "fullscreen" | "multistepFullscreen";
  isActive: boolean | undefined;
  onDeactivate: () => void;
  /** Where the user is among several pages, from 1. */
  step?: number;
  totalSteps?: number;
  closeTestId: string;

  image: ImageSources | undefined;
  /** Takes the place of the other one on a screen that is wider than high. */
  imageLandscape: ImageSources | undefined;
  animation: AnimationSource | undefined;
  title: string;
  description: string;
  mainButton: TouchButton | undefined;
  /** Without a text there is none. */
  secondButton: TouchButton | undefined;
  /** Stands between the texts and the buttons. */
  children?: ReactNode;
}

/**
 * Covers the screen of a phone: a picture, and below or beside it texts and buttons. Nothing but the buttons closes it.
 */
export function TouchPage(props: TouchPageProps) {
  const { promo, format, step, totalSteps = 0, image, imageLandscape, animation, title, description } = props;
  const { mainButton, secondButton } = props;
  const { onCloseButtonClick } = useCommonPromoActions(props.onDeactivate);
  const background = useBackground(promo.backgroundNames, promo.backgroundTouch).image;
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
        {/* Another step's pictures don't stand there until its own have come. */}
        <div className="promo-touch-graphics" key={step}>
          {image && (
            <Image {...image} stub={greyStub} className={classNames(imageLandscape && "promo-touch-upright")} />
          )}
          {imageLandscape && (
            <Image {...imageLandscape} stub={greyStub} className={classNames(image && "promo-touch-across")} />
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
