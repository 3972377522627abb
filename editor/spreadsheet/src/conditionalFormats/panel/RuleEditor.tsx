/*
 * Connects the panel's fields to the one draft in `RuleDraftStore`: they show its `form` and send
 * edits back as partial changes. While the editor is mounted, the grid's preview is computed from
 * the same draft. Saving or cancelling ends the draft and returns the focus to the document.
 */
import { PanelForm, RadioGroup, Switch, Typography } from "@zorvy/design-system";
import { actionTable, documentFocus } from "@zorvy/editor-shared";
import { type RangePath, rangeOf } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { useEffect, useState } from "react";
import { RangeField } from "../../fields/RangeField.tsx";
import { rangePickStore } from "../../fields/RangePickStore.ts";
import { conditionalStylesStore } from "../ConditionalStylesStore.ts";
import { t } from "./messages.ts";
import { faultText, RuleConditionFields } from "./RuleConditionFields.tsx";
import { ruleDraftStore as draft } from "./RuleDraftStore.ts";
import { RuleScaleFields } from "./RuleScaleFields.tsx";
import { RuleStyleFields } from "./RuleStyleFields.tsx";
import type { RuleFieldErrors } from "./ruleFaults.ts";
import { ruleTitle } from "./ruleTitle.ts";

/** Edits one rule. The sheet shows a preview until the rule is saved. */
export const RuleEditor = observer(() => {
  // `sheet` belongs to the draft and may differ from the active sheet. The range field drops
  // ranges picked on other sheets, because a rule covers a single one.
  const { form, sheet } = draft;
  // Registering once is enough, because the callback reads the draft when it is called and so
  // includes later edits.
  useEffect(() => {
    conditionalStylesStore.preview = (context) => draft.write(context);
    return () => {
      conditionalStylesStore.preview = undefined;
      // A draft without edits is dropped on unmounting, while an edited one survives until the
      // panel is opened again.
      if (!draft.isTouched) draft.cancel();
    };
  }, []);
  return (
    <PanelForm title={t(draft.isNew ? "new_rule" : "edit_rule")} onSave={save} onCancel={cancel}>
      <RangeField
        label={t("cells")}
        testId="rule-cells"
        value={form.ranges.map((range): RangePath => [sheet, ...range])}
        error={faultText(draft.faults.ranges)}
        onChange={(paths) => draft.change({ ranges: paths.filter(([of]) => of === sheet).map(rangeOf) })}
      />
      {/^(dataBar|iconSet)$/.test(form.type) ? (
        <Typography as="p" color="secondary">
          {ruleTitle(form)}. {t("only_cells")}
        </Typography>
      ) : (
        <Fields />
      )}
    </PanelForm>
  );
});

/**
 * The pending range pick is applied first, and a refused one stops the save. If the draft is
 * invalid or its sheet is locked, `draft.save` returns `false`, and the focus stays in the panel.
 */
function save(): void {
  rangePickStore.apply();
  if (!rangePickStore.isRefused && draft.save()) documentFocus.focus();
}

function cancel(): void {
  draft.cancel();
  actionTable.count("ConditionalFormattingOpenRulesList", "Sidebar");
  documentFocus.focus();
}

const Fields = observer(() => {
  const { form } = draft;
  // Read here, because only this component is an observer, not the plain ones below.
  const faults = draft.isRefused ? draft.faults : {};
  // Until a save is refused, `faults` is empty, so a new rule doesn't start with an error for its
  // empty value.
  const faultOf = (field: keyof RuleFieldErrors) => faultText(faults[field]);
  const change = (changes: Parameters<typeof draft.change>[0]) => draft.change(changes);
  const isScale = form.type === "colorScale";
  /** The condition that is restored when the user switches back from a colour scale. */
  const [condition, setCondition] = useState(isScale ? "cellIs" : form.type);
  return (
    <>
      <RadioGroup
        label={t("look")}
        isLabelHidden
        view="segments"
        items={[
          { itemKey: "style", label: t("one_color"), testId: "rule-one-style" },
          { itemKey: "scale", label: t("color_scale"), testId: "rule-color-scale" },
        ]}
        selectedKey={isScale ? "scale" : "style"}
        onChange={(look) => {
          // The type is remembered before it is overwritten: "top10" returns after a visit to the
          // colour scale, whereas a rule opened as a scale falls back to "cellIs".
          if (look === "scale") setCondition(form.type);
          change({ type: look === "scale" ? "colorScale" : condition });
        }}
      />
      {isScale ? (
        <RuleScaleFields stops={form.stops} faultOf={faultOf} onChange={(stops) => change({ stops })} />
      ) : (
        <>
          <RuleConditionFields form={form} faultOf={faultOf} onChange={change} />
          <RuleStyleFields value={form.style} onChange={(style) => change({ style })} />
          <Switch
            label={t("stop_if_true")}
            testId="rule-stop"
            isSelected={form.stopIfTrue}
            onChange={(stopIfTrue) => {
              // The name has the opposite sense of the switch: turning it on counts
              // "ConditionalFormattingNotApplyNextRules".
              const name = `ConditionalFormatting${stopIfTrue ? "Not" : ""}ApplyNextRules`;
              actionTable.count(name, "Sidebar");
              change({ stopIfTrue });
            }}
          />
        </>
      )}
    </>
  );
});
