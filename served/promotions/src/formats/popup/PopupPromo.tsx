/*
 * Connects a promotion record to the shared dialog: it chooses the buttons, texts, pictures and
 * handlers, which PopupWindow and PopupContent then render. The handlers all receive the same
 * onDeactivate, and the dialog's visibility follows isActive.
 */
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useIllustration } from "../../content/pictures.ts";
import { usePromoTranslations } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { useLeadForm } from "../../content/useLeadForm.ts";
import { PopupContent } from "./PopupContent.tsx";
import { PopupWindow } from "./PopupWindow.tsx";

/** A promotion in a modal dialog. The right button is the main one. */
export function PopupPromo({ promo, isActive, onDeactivate, onAction }: FormatProps) {
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations();
  // A button that isn't in use counts as absent, so it gives neither view nor action. Whether the
  // second button is shown depends on its text alone.
  const left = promo.leftButton?.isInUse ? promo.leftButton : undefined;
  const right = promo.rightButton?.isInUse ? promo.rightButton : undefined;
  const form = useLeadForm("popup", { promo, onDeactivate, onAction });
  // Without a right button in use, the promotion itself is the action, and its actionButtonView
  // sets the look. If there is a form, its send replaces this handler, but the hook must still run
  // in each render.
  const handleMainClick = useActionButton({ action: right ?? promo, onDeactivate, onAction });
  const handleSecondClick = useActionButton({ action: left, onDeactivate, onAction });
  return (
    <PopupWindow
      promo={promo}
      isActive={isActive}
      title={titleText}
      erid={promo.erid}
      {...useCommonPromoActions(onDeactivate)}
    >
      <PopupContent
        image={useIllustration(promo, promo.illustration)}
        animation={useAnimation(promo.animationNames)}
        title={titleText}
        description={descriptionText}
        form={form}
        secondButton={{ text: cancelButtonText, view: left?.view, onClick: handleSecondClick }}
        mainButton={{
          text: actionButtonText,
          view: right ? right.view : promo.actionButtonView,
          onClick: form ? form.send : handleMainClick,
        }}
      />
    </PopupWindow>
  );
}
