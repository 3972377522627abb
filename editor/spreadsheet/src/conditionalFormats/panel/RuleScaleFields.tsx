/*
 * Renders the editor of a colour scale: a row of preset buttons, a gradient of the current stops,
 * and a row for each stop with its colour, type and value. It keeps no state of its own. The
 * fields show `stops`, and an edit goes out through `onChange` as a complete new set, so it
 * becomes visible only when the parent passes it back. A preset replaces the whole set, while a
 * field changes one stop.
 */
import { FieldRow, Select, TextField } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { isEqual } from "@zorvy/utils";
import { ColorField } from "../../fields/ColorField.tsx";
import { t } from "./messages.ts";
import { hasUserValue, type RuleForm, type ScaleStop } from "./RuleForm.ts";
import { gradientOf } from "./RuleSample.tsx";
import { scalePresets } from "./scalePresets.ts";

/**
 * The types that each stop offers. `PLACES` puts one more in front that depends on the place.
 */
const VALUES = ["num", "percent", "percentile", "formula"] as const;
/**
 * The order matters: an index here is also the index in `stops` and the digit in the field names
 * `stop0` to `stop2`.
 */
const PLACES = [
  ["low", ["min", ...VALUES]],
  ["middle", ["none", ...VALUES]],
  ["high", ["max", ...VALUES]],
] as const;

interface Props {
  stops: RuleForm["stops"];
  /**
   * Returns the text that the value field shows as its error. It is asked only for stops that have
   * such a field.
   */
  faultOf(field: "stop0" | "stop1" | "stop2"): string | undefined;
  onChange(stops: RuleForm["stops"]): void;
}

/** The fields for the colours and values of a colour scale. */
export function RuleScaleFields({ stops, faultOf, onChange }: Props) {
  // Merges into a copy of the stop, so properties that aren't passed survive. After `change(1, {
  // type: "none" })` the middle stop still has its text and colour, and they are back when another
  // type is chosen.
  const change = (at: number, stop: Partial<ScaleStop>) =>
    onChange(stops.with(at, { ...stops[at]!, ...stop }) as unknown as RuleForm["stops"]);
  return (
    <>
      <fieldset className="zrv-rule-scales">
        <legend>{t("presets")}</legend>
        {scalePresets.map((preset, at) => (
          <button
            key={gradientOf(preset)}
            type="button"
            aria-label={t("template", { number: at + 1 })}
            aria-pressed={isEqual(preset, stops)}
            data-testid={`rule-scale-${at}`}
            style={{ background: gradientOf(preset) }}
            onClick={() => {
              const use = { additionalTallyoValue: `${at + 1}` };
              actionTable.count("ConditionalFormattingSelectTemplate", "Sidebar", use);
              onChange(preset);
            }}
          />
        ))}
      </fieldset>
      <div className="zrv-rule-gradient" style={{ background: gradientOf(stops) }} />
      {PLACES.map(([place, types], at) => {
        const [stop, label] = [stops[at]!, t(`stop_${place}`)];
        return (
          <div key={place} className="zrv-rule-stop">
            {stop.type === "none" ? (
              <span />
            ) : (
              <ColorField
                isSmall
                label={t("stop_color", { label })}
                testId={`rule-stop-color-${at}`}
                value={stop.color}
                emptyLabel={place === "middle" ? t("stop_type_none") : undefined}
                onChange={(color) => change(at, color ? { color: `#${color}` } : { type: "none" })}
              />
            )}
            <FieldRow>
              <Select
                label={label}
                testId={`rule-stop-${at}`}
                items={types.map((type) => ({ itemKey: type, testId: type, label: t(`stop_type_${type}`) }))}
                selectedKey={stop.type}
                onChange={(type) => change(at, { type })}
              />
              {hasUserValue(stop) && (
                <TextField
                  label={t("stop_value", { label })}
                  isLabelHidden
                  placeholder={t("enter_value")}
                  testId={`rule-stop-value-${at}`}
                  value={stop.text}
                  error={faultOf(`stop${at as 0 | 1 | 2}`)}
                  onChange={(text) => change(at, { text })}
                />
              )}
            </FieldRow>
          </div>
        );
      })}
    </>
  );
}
