import { classNames } from "@zorvy/design-system";
import "./Pagination.css";

/** Dots that show the current step, starting with 1. */
export function Pagination(props: { totalSteps: number; currentStep: number; activeClassName?: string }) {
  const { totalSteps, currentStep, activeClassName } = props;
  return (
    <div className="promo-pagination" role="img" aria-label={`${currentStep} / ${totalSteps}`}>
      {Array.from({ length: totalSteps }, (_, step) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a step has no other name.
        <i key={step} className={classNames(step + 1 === currentStep && classNames("active", activeClassName))} />
      ))}
    </div>
  );
}
