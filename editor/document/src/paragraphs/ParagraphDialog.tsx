/*
 * Shows the settings that the selected paragraphs have in common and collects the user's edits on
 * top of them. The pages of the dialog report partial changes, which are merged for display but
 * kept apart from the initial values. Applying closes the dialog and passes only the edits to the
 * command. A setting in which the paragraphs differ is missing from the merged object, and the
 * controls must show it as empty, not as a default.
 */
import {
  Button,
  ColorPicker,
  ColorSwatch,
  Field,
  FieldRow,
  FormDialog,
  modalStore,
  NumberField,
  PopoverButton,
  Select,
  Tabs,
  useFormChanges,
} from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { SINGLE_LINE } from "@zorvy/mapper";
import { useState } from "react";
import { commonValues } from "../selection/SelectionSummary.ts";
import { t } from "./dialogMessages.ts";
import { LengthField } from "./LengthField.tsx";
import type { LineSpacing, ParagraphSettings } from "./ParagraphSettings.ts";
import { selectedParagraphStates } from "./ParagraphSettingsStore.ts";
import { setParagraphSettings } from "./setParagraphSettings.ts";
import { TabStopList } from "./TabStopList.tsx";
import "./ParagraphDialog.css";

/**
 * A missing key and a key with the value `undefined` mean different things: without `background`
 * the paragraphs differ, while `background: undefined` means no shading.
 */
type Settings = Partial<ParagraphSettings>;

interface PageProps {
  /** Omits values in which the selected paragraphs differ. */
  settings: Settings;
  /**
   * Receives only the edited settings, because whatever is passed here will be applied to all
   * selected paragraphs.
   */
  onChange(change: Settings): void;
}

/** The customary first-line indent of 1.25 cm, in pixels. */
const USUAL_FIRST_LINE = 47.25;

/**
 * Formats the selected paragraphs. Only applies the settings that the user has changed, so all other differences
 * between the paragraphs remain.
 */
export function ParagraphDialog({ page: firstPage = "indents" }: { page?: "indents" | "tabs" }) {
  // The property only chooses the page shown first; after that the tabs control it.
  const [page, setPage] = useState(firstPage);
  // The initializer function runs once, so the values are those of the selection at the time the
  // dialog opened.
  const [present] = useState<Settings>(() => commonValues(selectedParagraphStates()));
  const { changed, change, latest } = useFormChanges<ParagraphSettings>();
  // Edits come last to win over the initial values. This includes edits to `undefined`, which the
  // spread copies as well, so removing the shading is visible at once.
  const settings = { ...present, ...changed };

  const apply = () => {
    modalStore.closeModal();
    // Passes the edits and not `settings`, which would also write values that the user never
    // touched.
    actionTable.run(setParagraphSettings, "Popup", latest());
  };

  return (
    <FormDialog title={t("title")} testId="paragraph-dialog" onApply={apply}>
      <Tabs<typeof page>
        label={t("title")}
        selectedKey={page}
        onChange={setPage}
        items={[
          { itemKey: "indents", label: t("indents_and_spacing") },
          { itemKey: "tabs", label: t("tabs"), testId: "tab-stops" },
        ]}
      >
        <div className="zrv-paragraph-page">
          {page === "tabs" ? (
            <TabStopList stops={settings.tabStops} onChange={(tabStops) => change({ tabStops })} />
          ) : (
            <>
              <Indents settings={settings} onChange={change} />
              <Spacing settings={settings} onChange={change} />
              <Shading settings={settings} onChange={change} />
            </>
          )}
        </div>
      </Tabs>
    </FormDialog>
  );
}

function Indents({ settings, onChange }: PageProps) {
  // A single signed length stores both controls of the row: positive for a first-line indent,
  // negative for a hanging one, zero for none.
  const { firstLineHanging: firstLine } = settings;
  const signs = { none: 0, indent: 1, hanging: -1 };
  const kinds = Object.keys(signs) as (keyof typeof signs)[];
  const length = (key: "indentStart" | "indentEnd") => (
    <LengthField
      unit="cm"
      label={t(key)}
      testId={key}
      isSigned
      value={settings[key]}
      onChange={(value) => onChange({ [key]: value })}
    />
  );
  // `NaN` matches none of the signs, so the kind stays empty if the paragraphs differ. Choosing a
  // kind keeps the length, or takes the usual one if it is zero or unknown: from none, "hanging"
  // gives -47.25. Entering a length keeps the sign and counts as an indent if there was none.
  // Entering 0 turns the kind into none.
  return (
    <>
      <FieldRow>
        {length("indentStart")}
        {length("indentEnd")}
      </FieldRow>
      <FieldRow>
        <Select
          label={t("first_line")}
          testId="first-line-kind"
          items={kinds.map((itemKey) => ({ itemKey, label: t(`first_${itemKey}`) }))}
          selectedKey={kinds.find((kind) => signs[kind] === Math.sign(firstLine ?? Number.NaN))}
          onChange={(kind) => onChange({ firstLineHanging: signs[kind] * Math.abs(firstLine || USUAL_FIRST_LINE) })}
        />
        <LengthField
          unit="cm"
          label={t("by")}
          testId="firstLineHanging"
          value={firstLine && Math.abs(firstLine)}
          onChange={(value) => onChange({ firstLineHanging: Math.sign(firstLine || 1) * value })}
        />
      </FieldRow>
    </>
  );
}

function Spacing({ settings, onChange }: PageProps) {
  // Both are `undefined` if the paragraphs differ. The value is a multiple of single spacing for
  // "auto" and a length in pixels for the other rules.
  const { rule, value } = settings.lineSpacing ?? {};
  const rules: LineSpacing["rule"][] = ["auto", "exact", "atLeast"];
  // Converts the value, because its unit depends on the rule. From "auto", 1.5 becomes 1.5 *
  // `SINGLE_LINE` pixels, and an unknown value counts as one line. Between "exact" and "atLeast"
  // the pixels stay. Going to "auto" resets to 1, so the earlier multiple doesn't come back.
  const setRule = (next: LineSpacing["rule"]) => {
    const pixels = rule === "auto" || !value ? (value ?? 1) * SINGLE_LINE : value;
    onChange({ lineSpacing: { rule: next, value: next === "auto" ? 1 : pixels } });
  };
  const lineValue = {
    label: t("value"),
    testId: "lineSpacing",
    value,
    // With an unknown rule the field for multiples is shown, so a number entered there must be
    // stored as "auto".
    onChange: (value: number) => onChange({ lineSpacing: { rule: rule ?? "auto", value } }),
  };
  const length = (key: "spacingBefore" | "spacingAfter") => (
    <LengthField
      unit="pt"
      label={t(key)}
      testId={key}
      value={settings[key]}
      onChange={(value) => onChange({ [key]: value })}
    />
  );
  // Choosing the current rule again is ignored, since `setRule("auto")` would reset a spacing of
  // 1.5 to 1. The field changes with the rule: points, converted to and from pixels by
  // `LengthField`, or a plain multiple from 0.25 to 100.
  return (
    <>
      <FieldRow>
        {length("spacingBefore")}
        {length("spacingAfter")}
      </FieldRow>
      <FieldRow>
        <Select
          label={t("line_spacing")}
          items={rules.map((itemKey) => ({ itemKey, label: t(`rule_${itemKey}`) }))}
          selectedKey={rule}
          onChange={(next) => next !== rule && setRule(next)}
        />
        {rule && rule !== "auto" ? (
          <LengthField {...lineValue} unit="pt" min={1} />
        ) : (
          <NumberField {...lineValue} min={0.25} max={100} step={0.05} />
        )}
      </FieldRow>
    </>
  );
}

function Shading({ settings, onChange }: PageProps) {
  const { background } = settings;
  // The button has no text if the key is missing, which means that the paragraphs differ. "No
  // shading" appears only if the key is present without a colour.
  return (
    <FieldRow>
      <Field label={t("shading")} testId="background">
        {({ disabled, "data-testid": testId, ...control }) => (
          <PopoverButton
            label={t("shading")}
            trigger={
              <Button {...control} testId={testId} className="zrv-paragraph-shading" iconRight="chevronDown">
                {background && <ColorSwatch color={background} />}
                <span>{"background" in settings && (background ?? t("no_shading"))}</span>
              </Button>
            }
          >
            {(close) => (
              <ColorPicker
                value={background}
                emptyLabel={t("no_shading")}
                onChange={(background) => {
                  close();
                  // The key is passed even for an `undefined` colour, so that removing the shading
                  // counts as an edit.
                  onChange({ background });
                }}
              />
            )}
          </PopoverButton>
        )}
      </Field>
      <span />
    </FieldRow>
  );
}
