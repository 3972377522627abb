import { type MouseEvent, useContext, useEffect, useState } from "react";
import { MetricsContext } from "../content/contexts.ts";
import { useActionButton } from "../content/useActionButton.ts";
import type { PromoButton } from "../records/Promo.ts";

export interface Steps {
  /** The one on screen, from 1. */
  readonly step: number;
  /** Goes to a step nearby. Before the first and after the last there is none. */
  move(by: 1 | -1): void;
}

/** The steps of a promotion, one of which is on screen. Each that is seen gets reported. */
export function useSteps(count: number, isActive: boolean | undefined): Steps {
  const metrics = useContext(MetricsContext);
  const [step, setStep] = useState(1);
  useEffect(() => {
    if (isActive) metrics.logStepShow(step);
  }, [metrics, step, isActive]);
  return { step, move: (by) => setStep((step) => Math.max(1, Math.min(step + by, count))) };
}

export interface StepButtonOptions extends Steps {
  readonly button: PromoButton | undefined;
  readonly onDeactivate: () => void;
  readonly onAction: () => void;
}

/** Returns what a click on a step's button does: its action, and then another step or the end of the promotion. */
export function useStepButton({ button, move, ...options }: StepButtonOptions): (click: MouseEvent) => void {
  const isMove = button?.isBack || button?.isForward;
  const act = useActionButton({ ...options, action: button, deactivateOnAction: !isMove });
  return ({ detail: clicks }) => {
    // A double click was meant for one step, not for what the next one has in its place.
    if (clicks > 1) return;
    act(isMove && "Step Button");
    if (isMove) move(button.isBack ? -1 : 1);
  };
}
