import { RadioGroup, Switch } from "@zorvy/design-system";
import type { LifecyclePhase } from "@zorvy/editor-shared";
import { hostFrame, sessionAppStore } from "@zorvy/session-editor";
import { definePlugin } from "../../host/Plugin.ts";

const PHASES: readonly LifecyclePhase[] = ["locked", "sync", "actualize", "online"];

const SETTINGS = { isSharable: "Sharable", showOptOutOnboarding: "Show Opt Out Onboarding" } as const;

/** Tells the page another state than it has: that of its session, and what its host has said. */
export const appState = definePlugin({
  id: "core.appState",
  meta: {
    title: "App State",
    description: "Имитация разных состояний приложения. Исходное состояние вернётся после выключения.",
    order: 30,
  },
  init({ addSettings, un }) {
    const frame = hostFrame();
    const { settings } = frame;
    /** What the page was in before, and was told to be in since. */
    let emulated: { found: LifecyclePhase; phase: LifecyclePhase } | undefined;
    const emulate = (phase: LifecyclePhase) => {
      emulated = { found: emulated?.found ?? sessionAppStore.lifecyclePhase, phase };
      sessionAppStore.lifecyclePhase = phase;
    };
    un(() => {
      frame.settings = settings;
      // Edits would wait for good in a page that nothing leads on. One that has gone on by itself knows better.
      if (emulated?.phase === sessionAppStore.lifecyclePhase) sessionAppStore.lifecyclePhase = emulated.found;
    });
    addSettings(() => (
      <>
        {Object.entries(SETTINGS).map(([name, label]) => (
          <Switch
            key={name}
            label={label}
            isSelected={frame.settings[name as keyof typeof SETTINGS] === true}
            onChange={(isOn) => (frame.settings = { ...frame.settings, [name]: isOn })}
          />
        ))}
        <RadioGroup
          label="Lifecycle phase"
          view="segments"
          items={PHASES.map((phase) => ({ itemKey: phase, label: phase }))}
          selectedKey={sessionAppStore.lifecyclePhase}
          onChange={emulate}
        />
      </>
    ));
  },
});
