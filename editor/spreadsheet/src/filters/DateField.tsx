import { IconButton, TextField, type TextFieldProps } from "@zorvy/design-system";
import { useRef } from "react";
import { t } from "./messages.ts";

interface Props extends Pick<TextFieldProps, "label" | "testId" | "error" | "value"> {
  onChange(text: string): void;
}

/**
 * A field for a date as "09.03.2026", with the browser's calendar beside it. The browser's own field would write dates in the
 * way of the browser's language.
 */
export function DateField({ value, onChange, ...field }: Props) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <TextField
      {...field}
      placeholder={t("date_form")}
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
            value={value.split(".").reverse().join("-")}
            onChange={({ target }) => target.value && onChange(target.value.split("-").reverse().join("."))}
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
