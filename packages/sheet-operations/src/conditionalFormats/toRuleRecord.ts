import { cloneFrom, type NodeRecord, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import type { RuleRecord } from "./conditionalFormats.ts";
import { textOfCriterion } from "./criterionFormulas.ts";
import type { FormatRule } from "./ruleIndexOf.ts";

/**
 * Converts a rule to a form that can be changed and written again. If its text comes from another cell, it becomes a
 * rule with a formula.
 */
export function toRuleRecord({ styleSheet }: SpreadsheetModel, { rule }: FormatRule): RuleRecord {
  const { priority, dxfId = -1, ...record } = "f" in rule ? toOrdinary(rule) : cloneFrom(rule);
  const formula = record.formulaList?.[0]?.v_;
  const read = { dxf: styleSheet.dxfs.dxf[dxfId], ...record };
  if (!/Text$|With$/.test(record.type ?? "")) return read;
  const text = textOfCriterion(formula, record.text);
  return text === undefined ? { ...read, type: "expression", operator: undefined, text } : { ...read, text };
}

type OrdinaryRule = NodeRecord<PartNode<"s:CT_CfRule">> & Pick<RuleRecord, "dxf">;

function toOrdinary({ f, colorScale, dataBar, iconSet, extLst, id, ...rule }: PartNode<"x14:CT_CfRule">): OrdinaryRule {
  const { activePresent, unsupported_, order_, ...fields } = cloneFrom(rule) as Omit<PartNode<"x14:CT_CfRule">, "f">;
  return {
    ...fields,
    // The second formula of a text rule is the text itself.
    formulaList: fields.type === "cellIs" ? f : f.slice(0, 1),
    colorScale: colorScale && {
      color: colorScale.color,
      conditionalFormattingValueObject: colorScale.cfvo.map(({ type, f, gte }) => ({ type, val: f?.v_, gte })),
    },
  };
}
