import { createMessages } from "@zorvy/i18n";
import { clamp } from "@zorvy/utils";
import { type KeyboardEvent, useState } from "react";
import { RepeatButton } from "../buttons/RepeatButton.tsx";
import { keepFocus } from "../focus/keepFocus.ts";
import { Icon } from "../icons/Icon.tsx";
import { formatDecimal, parseDecimal } from "./decimalText.ts";
import type { FieldProps } from "./Field.tsx";
import { TextField } from "./TextField.tsx";

const { t } = createMessages({
  no_number: { ru: "Введите число", en: "Enter a number", tr: "Bir sayı girin", kk: "Санды енгізіңіз" },
  too_small: { ru: "Не меньше {limit}", en: "At least {limit}", tr: "En az {limit}", kk: "Кемінде {limit}" },
  too_large: { ru: "Не больше {limit}", en: "At most {limit}", tr: "En fazla {limit}", kk: "Ең көбі {limit}" },
});

export interface NumberFieldProps extends FieldProps {
  /** `undefined` for an empty field, such as for a selection with several values. */
  value: number | undefined;
  /** Called on Enter, on blur and for each step, with a number within the limits. */
  onChange(value: number): void;
  min?: number;
  max?: number;
  step?: number;
  /** Maximum number of decimals. Default: 2. */
  decimals?: number;
  /** The displayed unit, such as "см" or "%". */
  unit?: string;
  placeholder?: string;
  autoFocus?: boolean;
}

/**
 * A number field that the arrow keys change. Enter rejects an invalid number with a message; leaving the field corrects
 * it.
 */
export function NumberField(props: NumberFieldProps) {
  const { value, onChange, min = -Infinity, max = Infinity, step = 1, decimals = 2, unit, ...field } = props;
  const [draft, setDraft] = useState<string>();
  const [complaint, setComplaint] = useState<string>();
  const typed = draft === undefined ? undefined : parseDecimal(draft, unit);

  const edit = (text: string | undefined) => {
    setDraft(text);
    setComplaint(undefined);
  };

  const commit = (number: number | undefined) => {
    edit(undefined);
    if (number === undefined) return;
    const fitting = clamp(Number(number.toFixed(decimals)), min, max);
    if (fitting !== value) onChange(fitting);
  };

  const stepBy = (steps: number) => commit((typed ?? value ?? 0) + steps * step);

  const findFault = () => {
    if (typed === undefined) return t("no_number");
    if (typed < min) return t("too_small", { limit: formatDecimal(min, decimals) });
    if (typed > max) return t("too_large", { limit: formatDecimal(max, decimals) });
  };

  const handleKey = (event: KeyboardEvent) => {
    if (event.key === "ArrowUp" || event.key === "ArrowDown") {
      event.preventDefault();
      stepBy(event.key === "ArrowUp" ? 1 : -1);
    } else if (event.key === "Enter" && draft !== undefined) {
      const fault = findFault();
      if (!fault) return commit(typed);
      // Prevents the form from being submitted with the old value.
      event.preventDefault();
      setComplaint(fault);
    }
  };

  return (
    <TextField
      {...field}
      role="spinbutton"
      inputMode="decimal"
      aria-valuenow={value}
      aria-valuemin={props.min}
      aria-valuemax={props.max}
      error={complaint ?? field.error}
      value={draft ?? (value === undefined ? "" : formatDecimal(value, decimals))}
      onChange={edit}
      onKeyDown={handleKey}
      onFocus={(event) => event.target.select()}
      onBlur={() => commit(typed)}
      endSlot={
        <>
          {unit}
          {/* Only for the pointer, because the keyboard has the arrow keys. */}
          <span className="tessel-stepper" aria-hidden onMouseDownCapture={keepFocus}>
            {([1, -1] as const).map((steps) => (
              <RepeatButton key={steps} tabIndex={-1} disabled={field.isDisabled} onStep={() => stepBy(steps)}>
                <Icon name={steps > 0 ? "chevronUp" : "chevronDown"} size="xs" />
              </RepeatButton>
            ))}
          </span>
        </>
      }
    />
  );
}
