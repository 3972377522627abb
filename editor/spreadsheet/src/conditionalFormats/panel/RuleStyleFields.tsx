/*
 * Renders the controls for the style that a rule applies: templates, font buttons, colours,
 * borders and number format. The component is stateless: each control derives a new style from
 * `value` and hands it to `onChange`. A template replaces the whole style, the font buttons and
 * the text colour merge into `font`, and the other controls replace just their own property. To
 * unset something, a control writes `undefined`.
 */
import { IconButton, Select } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { isEqual } from "@zorvy/utils";
import { ColorField } from "../../fields/ColorField.tsx";
import { formatSample } from "../../formatting/formatSample.ts";
import { t as formatText } from "../../formatting/messages.ts";
import { numberFormatItems } from "../../formatting/numberFormatActions.ts";
import { t } from "./messages.ts";
import type { RuleStyle } from "./RuleForm.ts";
import { RuleSample, ruleColorsOf } from "./RuleSample.tsx";
import { type RuleBorder, ruleBorderOf, ruleBorders, withRuleBorder } from "./ruleBorders.ts";
import { styleTemplates, templateNames } from "./styleTemplates.ts";

interface Props {
  value: RuleStyle;
  /**
   * Receives the complete new style, not just the part that has changed.
   */
  onChange(style: RuleStyle): void;
}

/** The fields for the formatting of a rule. Properties that it doesn't set stay as they are in the cell. */
export function RuleStyleFields({ value, onChange }: Props) {
  const { color, fill } = ruleColorsOf(value);
  // Merges at two levels, so that a change of one font property keeps the others and the rest of
  // the style: `{ b: true }` and then `setFont({ i: true })` gives both. The buttons pass
  // `undefined` instead of `false` to switch off, because `false` would be a value that the rule
  // sets.
  const setFont = (font: RuleStyle["font"]) => onChange({ ...value, font: { ...value.font, ...font } });
  // Puts the opaque alpha in front, since the style holds ARGB: "63BE7B" becomes `{ rgb:
  // "FF63BE7B" }`. Without a colour the result is `undefined`, which leaves the property unset.
  const toNode = (hex: string | undefined) => (hex ? { rgb: `FF${hex}` } : undefined);
  // Underlining is a kind and not a flag, so a missing one has to count as "none". Any other kind,
  // such as "double", shows the button as pressed, and a click then removes it. The button itself
  // sets only "single".
  const { b, i, u = "none", strike } = value.font ?? {};
  // Without a number format this is `undefined`, which selects the item with the empty key.
  // Choosing that item sends "" and so removes `numFmt` again.
  const { formatCode } = value.numFmt ?? {};
  return (
    <fieldset className="zrv-rule-style">
      <legend>{t("style")}</legend>
      <div className="zrv-rule-templates">
        {styleTemplates.map((style, at) => (
          <button
            key={JSON.stringify(style)}
            type="button"
            aria-label={t("template", { number: at + 1 })}
            aria-pressed={isEqual(style, value)}
            data-testid={`rule-template-${at}`}
            onClick={() => {
              // The name is looked up by position, so `templateNames` must keep the order of
              // `styleTemplates`.
              const use = { additionalTallyoValue: templateNames[at] };
              actionTable.count("ConditionalFormattingSelectStyleFromTemplate", "Sidebar", use);
              onChange(style);
            }}
          >
            <RuleSample form={{ type: "", style, stops: [] as never }} />
          </button>
        ))}
      </div>
      <div className="zrv-rule-font">
        <IconButton
          icon="bold"
          label={formatText("bold")}
          isPressed={!!b}
          onClick={() => setFont({ b: b ? undefined : true })}
        />
        <IconButton
          icon="italic"
          label={formatText("italic")}
          isPressed={!!i}
          onClick={() => setFont({ i: i ? undefined : true })}
        />
        <IconButton
          icon="underline"
          label={formatText("underline")}
          isPressed={u !== "none"}
          onClick={() => setFont({ u: u === "none" ? "single" : undefined })}
        />
        <IconButton
          icon="strikethrough"
          label={formatText("strike")}
          isPressed={!!strike}
          onClick={() => setFont({ strike: strike ? undefined : true })}
        />
      </div>
      <div className="zrv-rule-colors">
        <ColorField
          label={formatText("text_color")}
          testId="rule-text-color"
          value={color}
          emptyLabel={t("no_format")}
          onChange={(hex) => setFont({ color: toNode(hex) })}
        />
        <ColorField
          label={formatText("fill")}
          testId="rule-fill"
          value={fill}
          emptyLabel={t("no_format")}
          onChange={(hex) => onChange({ ...value, fill: hex ? { patternFill: { bgColor: toNode(hex) } } : undefined })}
        />
      </div>
      <Select<RuleBorder>
        label={formatText("borders")}
        testId="rule-borders"
        items={ruleBorders}
        selectedKey={ruleBorderOf(value)}
        onChange={(border) => onChange(withRuleBorder(value, border))}
      />
      <Select
        label={formatText("number_format")}
        testId="rule-number-format"
        items={[{ itemKey: "", label: t("no_format"), isSelected: !formatCode }, ...numberFormatItems(formatCode)]}
        placeholder={formatCode}
        description={formatCode && `${formatText("sample")}: ${formatSample(formatCode).value}`}
        onChange={(formatCode) => onChange({ ...value, numFmt: formatCode ? { formatCode } : undefined })}
      />
    </fieldset>
  );
}
