import type { ReactNode } from "react";
import { Icon } from "../icons/Icon.tsx";
import "./choices.css";

export interface CheckboxProps {
  label: ReactNode;
  isSelected: boolean;
  onChange(isSelected: boolean): void;
  /** Whether only a part of the selection has the property. */
  isMixed?: boolean;
  isDisabled?: boolean;
  size?: "sm" | "md";
  testId?: string;
}

/** A checkbox with a label. For settings that take effect immediately use `Switch`. */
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
