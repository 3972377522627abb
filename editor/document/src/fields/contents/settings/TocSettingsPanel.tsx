/*
 * Renders the controls for the table of contents in `fieldHighlightStore` and turns each
 * interaction into a partial settings change. `readView` derives the displayed values from the
 * document on each render, so the panel keeps no copy of them. `change` applies the partial change
 * as a command, after which the document is again the source of what is shown.
 */
import { Checkbox, RadioGroup, Select, Switch, Typography } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { commandManager } from "../../../editing/CommandManager.ts";
import { LengthField } from "../../../paragraphs/LengthField.tsx";
import { tabLeaders } from "../../../paragraphs/tabLeaders.ts";
import { fieldHighlightStore } from "../../FieldHighlightStore.ts";
import { correctPageNumbers } from "../../updateFields.ts";
import { applyTocSettings } from "./applyTocSettings.ts";
import { t } from "./messages.ts";
import { detectTocPreset, getTocSettings, type TocSettingsChange, tocPresets } from "./tocSettings.ts";
import "./TocSettingsPanel.css";

const presets = (["dots", "plain", "links"] as const).map((key) => ({
  itemKey: key,
  label: t(`preset_${key}`),
  testId: `preset-${key}`,
}));

/** Displays and changes the settings of the table of contents at the caret. Changes apply immediately. */
export const TocSettingsPanel = observer(() => {
  const view = readView();
  if (!view) return <Typography color="secondary">{t("no_contents")}</Typography>;
  const { settings, preset } = view;
  const isDisabled = appStore.isReadonly;
  // A level's `toggled` is the complete new value for `headingLevels`, so its checkbox passes it
  // on as it is and is disabled without one. An indent change names only its own level: for level
  // 2 it is `{ levelIndents: { 2: indent } }`, and the other levels keep their current indents.
  return (
    <>
      <RadioGroup
        label={t("look")}
        items={presets}
        selectedKey={preset}
        isDisabled={isDisabled}
        onChange={(key) => change(tocPresets[key])}
      />
      <Switch
        label={t("page_numbers")}
        testId="page-numbers"
        isSelected={settings.showPageNumbers}
        isDisabled={isDisabled}
        onChange={(showPageNumbers) => change({ showPageNumbers })}
      />
      <Select
        {...tabLeaders}
        selectedKey={settings.tabLeader}
        isDisabled={isDisabled || !settings.showPageNumbers || settings.pageSeparator !== undefined}
        onChange={(tabLeader) => change({ tabLeader })}
      />
      <Typography typography="body-md-medium">{t("levels")}</Typography>
      {settings.levels.map(({ level, included, indentStart, toggled }) => (
        <div key={level} className="zrv-toc-level">
          <Checkbox
            label={t("level", { level })}
            testId={`level-${level}`}
            isSelected={included}
            isDisabled={isDisabled || !toggled}
            onChange={() => change({ headingLevels: toggled })}
          />
          <LengthField
            label={t("indent", { level })}
            isLabelHidden
            unit="cm"
            width={104}
            value={indentStart}
            isDisabled={isDisabled || !included}
            onChange={(indent) => change({ levelIndents: { [level]: indent } })}
          />
        </div>
      ))}
    </>
  );
});

function readView() {
  const { contents } = fieldHighlightStore;
  if (!contents) return undefined;
  // The settings are derived from the document, not from the store, so the render has to follow
  // document changes too. Otherwise the controls could show old values after an edit.
  commandManager.document.observeChanges();
  const settings = getTocSettings(contents);
  return { settings, preset: detectTocPreset(settings) };
}

function change(settings: TocSettingsChange): void {
  // Read again instead of being passed from the render, so the change goes to the table that is
  // current now.
  const { contents } = fieldHighlightStore;
  const point = commandManager.currentPoint;
  if (contents) applyTocSettings(contents, settings);
  // The page numbers are corrected only if the command moved the current point. The correction
  // isn't awaited, so the control's handler returns before it is finished.
  if (contents && commandManager.currentPoint !== point) void correctPageNumbers([contents]);
}
