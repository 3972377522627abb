import { useId } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import type { FieldProps } from "./Field.tsx";
import "./Field.css";
import "./choices.css";

export interface RadioItem<Key extends string> {
  itemKey: Key;
  label: string;
  /** Replaces the label in the view "segments", where the label becomes the tooltip. */
  icon?: IconName;
  isDisabled?: boolean;
  testId?: string;
}

export interface RadioGroupProps<Key extends string>
  extends Pick<FieldProps, "label" | "isLabelHidden" | "isDisabled" | "testId"> {
  items: readonly RadioItem<Key>[];
  selectedKey: Key | undefined;
  onChange(key: Key): void;
  /** Whether the options are radio buttons in a column or a row, or segments of a bar. Default: "column". */
  view?: "column" | "row" | "segments";
}

/** A choice between a few options that are all visible. */
export function RadioGroup<Key extends string>(props: RadioGroupProps<Key>) {
  const { label, isLabelHidden, isDisabled, items, selectedKey, onChange, view = "column", testId } = props;
  const name = useId();
  return (
    <div className="tessel-field">
      {!isLabelHidden && <span className="tessel-field-label">{label}</span>}
      <div className="tessel-radio-group" role="radiogroup" aria-label={label} data-view={view} data-testid={testId}>
        {items.map((item) => {
          const icon = view === "segments" && item.icon;
          return (
            <label
              key={item.itemKey}
              className={view === "segments" ? "tessel-segment" : "tessel-choice"}
              {...(icon && tooltipAttributes({ content: item.label }))}
            >
              <input
                type="radio"
                name={name}
                aria-label={item.label}
                checked={item.itemKey === selectedKey}
                disabled={isDisabled || item.isDisabled}
                data-testid={item.testId}
                onChange={() => onChange(item.itemKey)}
              />
              {icon ? <Icon name={icon} /> : item.label}
            </label>
          );
        })}
      </div>
    </div>
  );
}
