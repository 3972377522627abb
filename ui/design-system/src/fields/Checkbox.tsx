import type { ReactNode } from "react";
import { Icon } from "../icons/Icon.tsx";
import "./choices.css";

export interface CheckboxProps {
  label: ReactNode;
  isSelected: boolean;
  onChange(isSelected: boolean): void;
  /** Shows that some of a selection have it, and some don't. */
  isMixed?: boolean;
  isDisabled?: boolean;
  size?: "sm" | "md";
  testId?: string;
}

/** A box to tick, with its words. For a setting that takes effect at once there is `Switch`. */
export function Checkbox({ label, isSelected, onChange, isMixed = false, isDisabled, size, testId }: CheckboxProps) {
  return (
    <label className="tessel-choice" data-size={size}>
      <input
        type="checkbox"
        ref={(input) => void (input && (input.indeterminate = isMixed))}
        checked={isSelected}
        disabled={isDisabled}
        data-testid={testId}
        onChange={(event) => onChange(event.target.checked)}
      />
      <Icon name={isMixed ? "minus" : "check"} size="xs" />
      {label}
    </label>
  );
}
