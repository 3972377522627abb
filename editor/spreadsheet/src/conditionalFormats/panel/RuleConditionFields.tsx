/*
 * Renders the inputs for a rule's condition from the form passed in. A first list picks the kind
 * of condition, and `Details` shows the inputs that suit it. No state is kept here: an edit leaves
 * through `onChange` as a partial form, and its result comes back in `form`. The choices are
 * grouped arrays of keys, which `sectionsOf` turns into list items with translated labels.
 */
import { FieldRow, NumberField, Select, TextField } from "@zorvy/design-system";
import { countCriterion } from "./countCriterion.ts";
import { t } from "./messages.ts";
import { hasTwoValues, type RuleForm } from "./RuleForm.ts";
import type { RuleFieldError } from "./ruleFaults.ts";
import { averageMessageKey, isTextType, rankMessageKey } from "./ruleTitle.ts";

/**
 * Each inner array becomes one section of the list. "text" isn't a rule type but stands for the
 * four types in `TEXTS`; the other keys are written to `form.type` as they are.
 */
const CONDITIONS = [
  ["cellIs", "text", "timePeriod"],
  ["containsBlanks", "notContainsBlanks", "containsErrors", "notContainsErrors"],
  ["duplicateValues", "uniqueValues", "top10", "aboveAverage"],
  ["expression"],
] as const;
/**
 * `hasTwoValues` looks for "between" in these names, ignoring case, so "notBetween" gets a second
 * operand, too.
 */
const OPERATORS = [
  ["greaterThan", "greaterThanOrEqual", "lessThan", "lessThanOrEqual"],
  ["equal", "notEqual"],
  ["between", "notBetween"],
] as const;
const TEXTS = [["containsText", "notContainsText", "beginsWith", "endsWith"]] as const;
const PERIODS = [
  ["today", "tomorrow", "yesterday", "last7Days"],
  ["thisWeek", "nextWeek", "lastWeek"],
  ["thisMonth", "nextMonth", "lastMonth"],
] as const;

type Kind = (typeof CONDITIONS)[number][number];

interface Props {
  form: RuleForm;
  faultOf(field: "value0" | "value1" | "text" | "formula"): string | undefined;
  /**
   * The changes are merged shallowly into the draft, so a nested field such as `values` must be
   * passed whole, with its unchanged operand.
   */
  onChange(changes: Partial<RuleForm>): void;
}

/** The fields for the condition of a rule. */
export function RuleConditionFields({ form, faultOf, onChange }: Props) {
  // Without this mapping, a type such as "beginsWith" would match no item of the first list. The
  // cast relies on `RuleEditor` not showing these fields for colour scales, data bars and icon
  // sets.
  const kind = isTextType(form.type) ? "text" : (form.type as Kind);
  return (
    <>
      <Select<Kind>
        label={t("condition")}
        testId="rule-condition"
        items={sectionsOf(CONDITIONS, (key) => t(`type_${key}`))}
        selectedKey={kind}
        onChange={(type) => onChange({ type: type === "text" ? "containsText" : type })}
      />
      <Details form={form} faultOf={faultOf} onChange={onChange} />
    </>
  );
}

function Details({ form, faultOf, onChange }: Props) {
  const { type, values } = form;
  const detail = { label: t("comparison"), isLabelHidden: true, testId: "rule-operator" };
  if (isTextType(type))
    return (
      <>
        <Select
          {...detail}
          items={sectionsOf(TEXTS, (key) => t(`text_${key}`))}
          selectedKey={type}
          onChange={(type) => {
            countCriterion(type);
            onChange({ type });
          }}
        />
        <TextField
          label={t("text")}
          testId="rule-text"
          value={form.text}
          error={faultOf("text")}
          onChange={(text) => onChange({ text })}
        />
      </>
    );
  if (type === "cellIs") {
    // The second operand stays in the form when the operator changes from "between" to "equal". It
    // is only hidden here, and left out when the form is converted to a rule.
    const hasTwo = hasTwoValues(form);
    return (
      <>
        <Select
          {...detail}
          items={sectionsOf(OPERATORS, (key) => t(`is_${key}`))}
          selectedKey={form.operator}
          onChange={(operator) => {
            countCriterion(operator);
            onChange({ operator });
          }}
        />
        <FieldRow>
          <TextField
            label={t(hasTwo ? "value_from" : "value")}
            testId="rule-value"
            value={values[0]}
            error={faultOf("value0")}
            onChange={(value) => onChange({ values: [value, values[1]] })}
          />
          {hasTwo && (
            <TextField
              label={t("value_to")}
              testId="rule-value-to"
              value={values[1]}
              error={faultOf("value1")}
              onChange={(value) => onChange({ values: [values[0], value] })}
            />
          )}
        </FieldRow>
      </>
    );
  }
  if (type === "timePeriod")
    return (
      <Select
        {...detail}
        items={sectionsOf(PERIODS, (key) => t(`date_${key}`))}
        selectedKey={form.period}
        onChange={(period) => {
          countCriterion(period);
          onChange({ period });
        }}
      />
    );
  // One list sets two flags, so both are derived from the key: "rank_lowShare" gives `isLow` and
  // `isPercentage` as true, "rank_high" gives both as false. The upper limit of the number depends
  // on the second flag: 100 for a share, otherwise 1000.
  if (type === "top10")
    return (
      <FieldRow>
        <Select
          {...detail}
          isLabelHidden={false}
          items={sectionsOf([["rank_high", "rank_low", "rank_highShare", "rank_lowShare"]], t)}
          selectedKey={rankMessageKey(form)}
          onChange={(key) => onChange({ isLow: key.includes("low"), isPercentage: key.endsWith("Share") })}
        />
        <NumberField
          label={t("count")}
          testId="rule-rank"
          min={1}
          max={form.isPercentage ? 100 : 1000}
          decimals={0}
          value={form.rank}
          onChange={(rank) => onChange({ rank })}
        />
      </FieldRow>
    );
  if (type === "aboveAverage")
    return (
      <Select
        {...detail}
        items={sectionsOf([["average_high", "average_low"]], t)}
        selectedKey={averageMessageKey(form)}
        onChange={(key) => onChange({ isLow: key === "average_low" })}
      />
    );
  // The text is kept as typed. "=" is added only on conversion, so "A1>5" is read as "=A1>5".
  if (type === "expression")
    return (
      <TextField
        label={t("formula")}
        testId="rule-formula"
        description={t("formula_hint")}
        value={form.formula}
        error={faultOf("formula")}
        onChange={(formula) => onChange({ formula })}
      />
    );
  // Conditions on blanks, errors, duplicates and unique values have no operands, so the first list
  // is enough for them.
  return null;
}

/**
 * The first key also identifies its section, so a section must not be empty: ["equal", "notEqual"]
 * becomes the section "equal" with two items.
 */
function sectionsOf<Key extends string>(sections: readonly (readonly Key[])[], labelOf: (key: Key) => string) {
  return sections.map((keys) => ({
    itemKey: keys[0]!,
    items: keys.map((itemKey) => ({ itemKey, testId: itemKey, label: labelOf(itemKey) })),
  }));
}

export function faultText(fault: RuleFieldError | undefined): string | undefined {
  return fault && t(`fault_${fault}`);
}
