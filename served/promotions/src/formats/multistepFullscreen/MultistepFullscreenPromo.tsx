/*
 * Shows one step of a promotion at a time in `TouchPage`. `useSteps` holds the current step, and
 * the button handlers get `move` to change it, which renders the page again with the texts,
 * pictures and buttons of the new step.
 */
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useIllustration } from "../../content/pictures.ts";
import { usePromoTranslations } from "../../content/texts.ts";
import { TouchPage } from "../mobileFullscreen/TouchPage.tsx";
import { useStepButton, useSteps } from "../steps.ts";

/** A promotion with several steps that covers the screen of a phone. */
export function MultistepFullscreenPromo({ promo, isActive, onDeactivate, onAction }: FormatProps) {
  const { steps = [] } = promo;
  const { step, move } = useSteps(steps.length, isActive);
  // Steps are counted from 1, so step 1 is `steps[0]`. If there is no such step, the empty object
  // leaves the page without buttons. The remaining fields go to `useIllustration` in both
  // orientations.
  const { leftButton, rightButton, illustration, animationNames, ...pictures } = steps[step - 1] ?? {};
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations(step);
  // The right button is the main one here, whereas `MobileFullscreenPromo` uses the left one. It
  // is shown only if it also has a text.
  const actOnMain = useStepButton({ button: rightButton, step, move, onDeactivate, onAction });
  const actOnSecond = useStepButton({ button: leftButton, step, move, onDeactivate, onAction });
  // Contains the step, so the buttons of step 2 can be told apart from those of step 1.
  const testId = `promo-multistep-fullscreen-step-${step}`;
  return (
    <TouchPage
      {...{ promo, isActive, onDeactivate, step }}
      format="multistepFullscreen"
      totalSteps={steps.length}
      closeTestId="promo-multistep-fullscreen-CloseButton"
      image={useIllustration(pictures, illustration, "portrait")}
      imageLandscape={useIllustration(pictures, undefined, "landscape")}
      animation={useAnimation(animationNames)}
      title={titleText}
      description={descriptionText}
      mainButton={
        rightButton && actionButtonText
          ? {
              text: actionButtonText,
              isPriceButton: rightButton.priceButton,
              testId: `${testId}-ActionButton`,
              onClick: actOnMain,
            }
          : undefined
      }
      secondButton={leftButton && { text: cancelButtonText, testId: `${testId}-SecondaryButton`, onClick: actOnSecond }}
    />
  );
}
