/*
 * Renders a native checkbox with the role of a switch; the caller owns the state, so a click shows
 * only once `onChange` has led to a new `isSelected`.
 */
import type { CheckboxProps } from "./Checkbox.tsx";
import "./choices.css";

/** A switch for settings that take effect immediately. */
export function Switch({ label, isSelected, onChange, isDisabled, size, testId }: Omit<CheckboxProps, "isMixed">) {
  return (
    <label className="tessel-choice" data-size={size}>
      <input
        type="checkbox"
        role="switch"
        aria-checked={isSelected}
        checked={isSelected}
        disabled={isDisabled}
        data-testid={testId}
        onChange={(event) => onChange(event.target.checked)}
      />
      {label}
    </label>
  );
}
