/*
 * Fills `TouchPage` with the texts, pictures and buttons of a promotion that has a single step. If
 * `useLeadForm` returns a form, the main button sends it; otherwise the button performs the
 * promotion's own action. `TouchPage` does the layout and handles the close button.
 */
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useIllustration } from "../../content/pictures.ts";
import { usePromoTranslations } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { useLeadForm } from "../../content/useLeadForm.ts";
import { LeadFields } from "../form/LeadFields.tsx";
import { TouchPage } from "./TouchPage.tsx";

/** A promotion that covers the screen of a phone, optionally with a form. */
export function MobileFullscreenPromo({ promo, isActive, onDeactivate, onAction }: FormatProps) {
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations();
  // Without a button in use, the action and view come from the promotion. With one, its view is
  // final: if that is empty, `TouchPage` uses its default and not `promo.actionButtonView`.
  const left = promo.leftButton?.isInUse ? promo.leftButton : undefined;
  const right = promo.rightButton?.isInUse ? promo.rightButton : undefined;
  // Can be empty, which means that the promotion has no form. With a form, the main button stays
  // disabled until `canSend` is true.
  const form = useLeadForm("fullscreen", { promo, onDeactivate, onAction });
  // Created even if a form replaces it as the click handler, because hooks can't be called
  // conditionally.
  const actOnMain = useActionButton({ action: left ?? promo, onDeactivate, onAction });
  const actOnSecond = useActionButton({ action: right, onDeactivate, onAction });
  return (
    <TouchPage
      {...{ promo, isActive, onDeactivate }}
      format="fullscreen"
      closeTestId="promofullscreen-CloseButton"
      image={useIllustration(promo, promo.illustrationTouch, "portrait")}
      imageLandscape={useIllustration(promo, promo.illustrationTouchLandscape, "landscape")}
      animation={useAnimation(promo.animationNames)}
      title={titleText}
      description={descriptionText}
      mainButton={{
        text: actionButtonText,
        view: left ? left.view : promo.actionButtonView,
        isPriceButton: promo.priceButton,
        isDisabled: form && !form.canSend,
        testId: "promofullscreen-ActionButton",
        onClick: form ? form.send : actOnMain,
      }}
      secondButton={{
        text: cancelButtonText,
        view: right ? right.view : promo.secondaryButtonView,
        testId: "promofullscreen-SecondaryButton",
        onClick: actOnSecond,
      }}
    >
      <LeadFields form={form} />
    </TouchPage>
  );
}
