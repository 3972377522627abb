import { type MouseEvent, useContext, useEffect, useState } from "react";
import { MetricsContext } from "../content/contexts.ts";
import { useActionButton } from "../content/useActionButton.ts";
import type { PromoButton } from "../records/Promo.ts";

export interface StepNavigation {
  /** The current step, starting with 1. */
  readonly step: number;
  /** Shows the next or previous step. Does nothing at the first or last one. */
  move(by: 1 | -1): void;
}

/** Manages the current step of a promotion, and reports each step that is shown. */
export function useSteps(count: number, isActive: boolean | undefined): StepNavigation {
  const metrics = useContext(MetricsContext);
  const [step, setStep] = useState(1);
  useEffect(() => {
    if (isActive) metrics.logStepShow(step);
  }, [metrics, step, isActive]);
  return { step, move: (by) => setStep((step) => Math.max(1, Math.min(step + by, count))) };
}

export interface StepButtonOptions extends StepNavigation {
  readonly button: PromoButton | undefined;
  readonly onDeactivate: () => void;
  readonly onAction: () => void;
}

/**
 * Returns the click handler for a step's button. It performs the action, and then shows another step or closes the
 * promotion.
 */
export function useStepButton({ button, move, ...options }: StepButtonOptions): (click: MouseEvent) => void {
  const isMove = button?.isBack || button?.isForward;
  const act = useActionButton({ ...options, action: button, deactivateOnAction: !isMove });
  return ({ detail: clicks }) => {
    // Ignores the second click of a double click, which would press the button of the next step.
    if (clicks > 1) return;
    act(isMove && "Step Button");
    if (isMove) move(button.isBack ? -1 : 1);
  };
}
