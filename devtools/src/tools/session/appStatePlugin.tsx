/*
 * Adds a tab whose controls write directly to the live stores of the application: settings, the
 * guest flag and the lifecycle phase. The first change of the phase or the guest flag records the
 * original value, while the settings are recorded at the start. The cleanup passed to `un` writes
 * these originals back. Some switches also control a stored feature flag, so their state is
 * derived from both sources.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { RadioGroup, Switch } from "@zorvy/design-system";
import {
  appStore,
  type EditorSettings,
  editorSettings,
  featureFlags,
  type LifecyclePhase,
  localSession,
} from "@zorvy/editor-shared";
import type { CSSProperties } from "react";
import { definePlugin } from "../../host/Plugin.ts";
import { MAIN_WINDOW_ID } from "../../windows/mainWindowPlugin.tsx";
import "./appStatePlugin.css";

const PHASES: readonly LifecyclePhase[] = ["locked", "sync", "actualize", "online"];

/**
 * The settings listed here get no switch. Any other key of `EditorSettings` must have a label in
 * `TOGGLES`, or the code doesn't compile.
 */
type Toggle = Exclude<keyof EditorSettings, "isAdmin" | "isOwner" | "mainEditor" | "userEditor" | "tld">;

const TOGGLES: Readonly<Record<Toggle, string>> = {
  isB2b: "B2B",
  isLumokoTeamSSO: "LumokoTeamSSO",
  isStaff: "Staff",
  qdmOrgId: "qdmOrgId",
  isSharable: "Sharable",
  isPrintable: "Printable",
  isDownloadable: "Downloadable",
  isRecoverable: "Recoverable",
  showOptOutOnboarding: "Show Opt Out Onboarding",
};

/** The length of the longest label, which determines the width of the columns. */
const MAX_LABEL_LENGTH = Math.max(...Object.values(TOGGLES).map(({ length }) => length));

/** Feature flags with the same effect as a setting. They apply to all pages. */
const FLAGS: { readonly [Name in Toggle]?: FeatureFlagKey } = {
  isB2b: FeatureFlagKey.FORCE_B2B,
  showOptOutOnboarding: FeatureFlagKey.OPT_OUT_ONBOARDING_FORCE,
};

function isOn(name: Toggle): boolean {
  const flag = FLAGS[name];
  // The setting takes precedence, even when it is false. The flag counts only if the setting is
  // null or undefined, so a switch set to off appears off although its flag may still be on.
  return Boolean(editorSettings.values[name] ?? (flag && featureFlags.isOn(flag)));
}

function toggle(name: Toggle, isOn: boolean): void {
  // `qdmOrgId` holds a string, so its switch writes one of two strings instead of a boolean.
  editorSettings.change({ [name]: name === "qdmOrgId" ? (isOn ? "1" : "") : isOn });
  const flag = FLAGS[name];
  // `toggleFlag` flips the flag and takes no target value. Without the comparison, switching on a
  // setting whose flag is already stored would switch the flag off.
  if (flag && featureFlags.isStored(flag) !== isOn) featureFlags.toggleFlag(flag);
}

/** Emulates other states of the application, its user and the document. */
export const appStatePlugin = definePlugin({
  id: "core.appState",
  meta: {
    title: "App State Tab",
    description: "Флаги и состояние страницы. Исходное состояние вернётся после выключения.",
    order: 430,
  },
  init({ addTab, un }) {
    const { values } = editorSettings;
    /** The original phase, and the emulated one. */
    let emulated: { found: LifecyclePhase; phase: LifecyclePhase } | undefined;
    const emulate = (phase: LifecyclePhase) => {
      // Keeps the phase found before the first emulation. Going from "online" to "sync" and then
      // to "locked" leaves `found` at "online" and `phase` at "locked".
      emulated = { found: emulated?.found ?? appStore.lifecyclePhase, phase };
      appStore.lifecyclePhase = phase;
    };
    /** The original value. */
    let wasGuest: boolean | undefined;
    const setGuest = (isGuest: boolean) => {
      // `??=` assigns only while nothing is recorded. An original value of false is kept too, as
      // it isn't nullish.
      wasGuest ??= localSession.isGuest;
      localSession.isGuest = isGuest;
    };
    un(() => {
      editorSettings.values = values;
      // Compares with `undefined` because false is a valid original value that has to be restored
      // as well.
      if (wasGuest !== undefined) localSession.isGuest = wasGuest;
      // Restores the phase, as edits could wait forever in an emulated one. If the application has changed the phase
      // meanwhile, the new one is kept.
      if (emulated?.phase === appStore.lifecyclePhase) appStore.lifecyclePhase = emulated.found;
    });
    // Inside the switches, the `isOn` parameter of `onChange` hides the function of that name. The
    // style needs the cast because React's type has no custom properties.
    const render = () => (
      <>
        <h3>Флаги управления поведением приложения</h3>
        <p>
          Это системные флаги, изменение которых будут применено сразу, без перезагрузки страницы. После перезагрузки
          страницы, все флаги сбросятся в исходное состояние. Помогает быстро протестировать поведение приложения в
          различных сценариях.
        </p>
        <div className="zrv-devtools-toggles" style={{ "--longest": MAX_LABEL_LENGTH } as CSSProperties}>
          {(Object.keys(TOGGLES) as Toggle[]).map((name) => (
            <Switch key={name} label={TOGGLES[name]} isSelected={isOn(name)} onChange={(isOn) => toggle(name, isOn)} />
          ))}
          <Switch label="Anonymous user" isSelected={localSession.isGuest} onChange={setGuest} />
        </div>
        <h3>Состояние приложения</h3>
        <p>Имитация разных состояний приложения</p>
        <RadioGroup
          label="Lifecycle phase"
          view="segments"
          items={PHASES.map((phase) => ({ itemKey: phase, label: phase }))}
          selectedKey={appStore.lifecyclePhase}
          onChange={emulate}
        />
      </>
    );
    addTab({ window: MAIN_WINDOW_ID, id: "core.appState", title: "App State", order: 30, render });
  },
});
