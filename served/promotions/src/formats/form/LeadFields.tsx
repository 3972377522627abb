/*
 * Draws the inputs and the consent checkbox of a lead form. The values, errors and handlers all
 * come from the `form` object, so nothing is stored here, and each change goes back through
 * `onChange`.
 */
import { Checkbox, IconButton, TextField } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { useRef } from "react";
import type { LeadField, LeadForm } from "../../content/useLeadForm.ts";
import "./LeadFields.css";

const { t } = createMessages({
  clear: { ru: "Очистить", en: "Clear", tr: "Temizle", kk: "Тазалау" },
});

/** The fields of a promotion's form, and the required consent. The format adds the button that sends it. */
export function LeadFields({ form }: { form: LeadForm | undefined }) {
  // Lets formats pass on the result of `useLeadForm` without checking whether the promotion has a
  // form.
  if (!form) return null;
  const { fields, consent } = form;
  return (
    <div className="promo-lead-fields">
      {fields.map((field, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: The fields stay the same.
        <Field key={index} {...field} />
      ))}
      <Checkbox label={consent.text} isSelected={consent.isChecked} onChange={consent.onChange} size="md" />
    </div>
  );
}

function Field({ label, placeholder, inputType, value, error, onChange }: LeadField) {
  const input = useRef<HTMLInputElement>(null);
  // The clear button is only there while the field has a value, so it vanishes with this click.
  // Without the explicit focus, keyboard users would lose their place.
  const clear = () => {
    onChange("");
    input.current!.focus();
  };
  // A field without a label uses its placeholder as a hidden one, so that it still has a name.
  return (
    <TextField
      ref={input}
      size="lg"
      label={label || placeholder}
      isLabelHidden={!label}
      placeholder={placeholder}
      type={inputType}
      value={value}
      error={error}
      onChange={onChange}
      endSlot={value && <IconButton size="sm" icon="close" label={t("clear")} onClick={clear} />}
    />
  );
}
