/*
 * Renders all steps of a promotion in one dialog at the same time and marks the current one with
 * data-current. useSteps holds the step number; a Step's buttons change it through move, and the
 * new number then reaches the dialog's title, the pagination and the close handlers. Without steps
 * the dialog has no contents of its own beyond what PopupWindow adds.
 */
import type { FormatProps } from "../../content/FormatProps.ts";
import { useAnimation, useIllustration } from "../../content/pictures.ts";
import { usePromoTranslations } from "../../content/texts.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import type { PromoStep } from "../../records/Promo.ts";
import { Pagination } from "../Pagination.tsx";
import { PopupContent } from "../popup/PopupContent.tsx";
import { PopupWindow } from "../popup/PopupWindow.tsx";
import { type StepButtonOptions, useStepButton, useSteps } from "../steps.ts";
import "./multistepPopup.css";

/** A promotion with several steps in a dialog. */
export function MultistepPopupPromo({ promo, isActive, onDeactivate, onAction }: FormatProps) {
  const { steps = [] } = promo;
  // The count limits the moves: with 3 steps, move(1) at step 3 gives min(4, 3) = 3, and move(-1)
  // at step 1 gives max(1, 0) = 1.
  const { step, move } = useSteps(steps.length, isActive);
  // Only the dialog's name follows the current step. Each Step asks for the texts of its own
  // number, so the hidden ones keep theirs.
  const { titleText } = usePromoTranslations(step);
  return (
    <PopupWindow
      promo={promo}
      isActive={isActive}
      title={titleText}
      className="multistep"
      {...useCommonPromoActions(onDeactivate, step)}
    >
      {steps.length > 0 && (
        <>
          {/* All steps overlap, so that the height is that of the highest one and the buttons don't move. */}
          <div className="promo-popup-steps">
            {steps.map((record, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: A step has no other name.
              <div key={index} data-current={index + 1 === step}>
                <Step record={record} step={index + 1} move={move} onDeactivate={onDeactivate} onAction={onAction} />
              </div>
            ))}
          </div>
          <Pagination totalSteps={steps.length} currentStep={step} />
        </>
      )}
    </PopupWindow>
  );
}

function Step({ record, ...options }: { record: PromoStep } & Omit<StepButtonOptions, "button">) {
  const { leftButton, rightButton } = record;
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations(options.step);
  // Called even if the record has no such button, because React needs the same hooks in each
  // render.
  const handleSecondClick = useStepButton({ button: leftButton, ...options });
  const handleMainClick = useStepButton({ button: rightButton, ...options });
  return (
    <PopupContent
      image={useIllustration(record, record.illustration)}
      animation={useAnimation(record.animationNames)}
      title={titleText}
      description={descriptionText}
      secondButton={{ text: cancelButtonText, view: leftButton?.view, onClick: handleSecondClick }}
      mainButton={{ text: actionButtonText, view: rightButton?.view, onClick: handleMainClick }}
    />
  );
}
