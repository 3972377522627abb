/*
 * Shows a list of conditions and, depending on the chosen one, no field, one field or a pair. The
 * draft belongs to the parent: each change passes a complete new draft to `onChange`, and comes
 * back through the props together with any fault to show.
 */
import { FieldRow, Select, TextField } from "@zorvy/design-system";
import type { FilterColumnChoices } from "@zorvy/sheet-operations";
import { useLayoutEffect, useRef } from "react";
import {
  type ConditionDraft,
  type ConditionError,
  type ConditionKey,
  conditionFieldsOf,
  filterConditionKeys,
} from "./conditionDraft.ts";
import { DateField } from "./DateField.tsx";
import { formatDateInput } from "./dateText.ts";
import { t } from "./messages.ts";

interface Props {
  choices: FilterColumnChoices;
  draft: ConditionDraft;
  /**
   * `field` is the index of the field that shows the error: 0 for `first`, 1 for `second`.
   */
  fault: { readonly field: 0 | 1; readonly fault: ConditionError } | undefined;
  onChange(draft: ConditionDraft): void;
}

/** The fields for the condition of a column. The kinds that match the type of most cells come first. */
export function FilterCondition({ choices, draft, fault, onChange }: Props) {
  const { hasNumber, hasDate, dominantType } = choices;
  // With numbers and dates in the column, mostly text gives text, number, date, period; mostly
  // dates gives date, period, number, text. Text is always offered. Each remaining group has two
  // entries with opposite tests, so it can't appear twice, and `flatMap` drops the false ones.
  const groups = [
    hasDate && dominantType === "date" && (["date", "period"] as const),
    hasNumber && dominantType !== "text" && (["number"] as const),
    ["text"] as const,
    hasNumber && dominantType === "text" && (["number"] as const),
    hasDate && dominantType !== "date" && (["date", "period"] as const),
  ].flatMap((group) => group || []);
  const { kind, isPair } = conditionFieldsOf(draft.key);
  const firstField = useRef<HTMLInputElement>(null);
  // Stays false until the user picks a condition, so that showing a stored condition doesn't pull
  // the focus into its field.
  const hasChosen = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Whoever has chosen a condition types its value next.
  useLayoutEffect(() => {
    // Runs after the fields of the new condition are in the document. A condition without fields
    // leaves the ref empty, and the focus stays.
    if (hasChosen.current) firstField.current?.focus();
  }, [draft.key]);
  const field = (index: 0 | 1) => {
    const name = index ? "second" : "first";
    const props = {
      ref: index ? undefined : firstField,
      label: t(isPair ? (index ? "to" : "from") : "value"),
      testId: `filter-value-${index + 1}`,
      error: fault?.field === index ? t(fault.fault, { date: formatDateInput(1) }) : undefined,
      value: draft[name],
      // The computed key replaces only this field's text, and the rest of the draft is carried
      // over.
      onChange: (text: string) => onChange({ ...draft, [name]: text }),
    };
    return kind === "date" ? (
      <DateField {...props} />
    ) : (
      <TextField {...props} inputMode={kind === "number" ? "decimal" : undefined} />
    );
  };
  return (
    <>
      <Select<ConditionKey>
        label={t("condition")}
        isLabelHidden
        placeholder={t("condition")}
        testId="filter-condition-kind"
        items={groups.map((group) => ({
          itemKey: group,
          label: t(group),
          items: filterConditionKeys[group].map((itemKey) => ({ itemKey, label: t(itemKey) })),
        }))}
        selectedKey={draft.key}
        onChange={(key) => {
          hasChosen.current = true;
          const isSameKind = conditionFieldsOf(key).kind === kind;
          // Texts are kept between conditions of the same kind, even a second one that the new
          // condition doesn't show. Another kind clears both, so that a typed date, for example,
          // doesn't end up in a number field.
          onChange(isSameKind ? { ...draft, key } : { key, first: "", second: "" });
        }}
      />
      {kind !== "none" &&
        (isPair ? (
          <FieldRow>
            {[0, 1].map((index) => (
              <div key={index}>{field(index as 0 | 1)}</div>
            ))}
          </FieldRow>
        ) : (
          field(0)
        ))}
    </>
  );
}
