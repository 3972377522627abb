import { IconButton, TextField, type TextFieldProps } from "@zorvy/design-system";
import { calendarDayOf, dayNumberOf, localDateFormatsOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { useRef } from "react";
import { formatDateInput, parseDateInput } from "./dateText.ts";
import { t } from "./messages.ts";

interface Props extends Pick<TextFieldProps, "label" | "testId" | "error" | "value" | "ref"> {
  onChange(text: string): void;
}

/**
 * A date field with a button for the browser's calendar. Dates are typed as in a cell, because the browser's own date
 * field uses the date format of the browser's language.
 */
export function DateField({ value, onChange, ...field }: Props) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <TextField
      {...field}
      placeholder={t("date_form", { code: localDateFormatsOf(getLocale()).shortDate })}
      value={value}
      onChange={onChange}
      endSlot={
        <>
          <input
            ref={picker}
            className="zrv-filter-calendar"
            type="date"
            min="1900-01-01"
            max="9999-12-31"
            tabIndex={-1}
            aria-hidden
            value={toIso(value)}
            onChange={({ target }) => target.value && onChange(fromIso(target.value))}
          />
          <IconButton
            icon="calendar"
            size="sm"
            label={t("calendar")}
            tabIndex={-1}
            onClick={() => picker.current!.showPicker()}
          />
        </>
      }
    />
  );
}

/** Converts a typed date to the value of the browser's calendar. */
function toIso(text: string): string {
  const days = parseDateInput(text, new Date());
  if (typeof days !== "number") return "";
  const [year, month, day] = calendarDayOf(days);
  return [year, ...[month + 1, day].map((part) => `${part}`.padStart(2, "0"))].join("-");
}

function fromIso(date: string): string {
  const [year, month, day] = date.split("-").map(Number) as [number, number, number];
  return formatDateInput(dayNumberOf(year, month - 1, day));
}
