/*
 * Lets a developer replace the update state that the interface shows with a made-up one. The
 * buttons and the exposed `controls` only write the `updateSimulation` settings; a reaction in
 * `init` watches them and hands a matching snapshot to `desktopUpdateNoticeStore`. The snapshot's
 * own install and acknowledge actions write the same settings, so every step of a simulation takes
 * this one path. A `state` of null means that nothing is simulated.
 */
import { Button, RadioGroup } from "@zorvy/design-system";
import { type DesktopUpdate, desktopUpdateNoticeStore } from "@zorvy/desktop-ipc";
import { defaultDevtoolsSettings, type UpdateSimulation } from "@zorvy/desktop-ipc/devtools";
import { compareStructural, reaction } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { definePlugin } from "../../host/Plugin.ts";
import { devtoolsSettingsStore } from "../../settings/DevtoolsSettingsStore.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";

type Preset = NonNullable<UpdateSimulation["state"]>;
type Outcome = NonNullable<UpdateSimulation["outcome"]>;
/**
 * The conditional type applies `Omit` to each member of the union separately. A plain `Omit` of
 * the union would keep only the keys that all members share.
 */
type Shown<Update = DesktopUpdate> = Update extends DesktopUpdate ? Omit<Update, "outcome"> : never;

const version = "99.0.0";
const ready = { kind: "ready", version, mandatory: false, canInstall: true, blocksInteraction: false } as const;
/**
 * The key order is also the order of the segments in the panel. Note that "checking" is a `ready`
 * notice that can't be installed yet, not a kind of its own.
 */
const presets: Readonly<Record<Preset, Shown>> = {
  idle: { kind: "idle" },
  ready,
  mandatory: { ...ready, mandatory: true, blocksInteraction: true },
  checking: { ...ready, mandatory: true, canInstall: false },
  installing: { kind: "installing", version, mandatory: false },
};

/** The simulated state, which is shared by all windows and kept across restarts. */
const selection = () => (devtoolsSettingsStore.snapshot?.settings ?? defaultDevtoolsSettings()).updateSimulation;
const change = (value: Partial<UpdateSimulation>) => devtoolsSettingsStore.change({ kind: "updateSimulation", value });

const show = (state: Preset) => change({ state });
/** Outcomes exist only in a simulation, so this starts one. */
const showOutcome = (outcome: Outcome) => change({ state: selection().state ?? "idle", outcome });
/**
 * Leaves `state` alone, so the simulation goes on without an outcome.
 */
const clearOutcome = () => change({ outcome: null });
/**
 * Clears the outcome too; otherwise it would come back with the next simulated state.
 */
const reset = () => change({ state: null, outcome: null });

const controls = {
  idle: () => show("idle"),
  ready: () => show("ready"),
  mandatory: () => show("mandatory"),
  checking: () => show("checking"),
  installing: () => show("installing"),
  installed: () => showOutcome("installed"),
  failed: () => showOutcome("failed"),
  clearOutcome,
  reset,
  // A getter, so that each access reads the store's current value and not the one from when
  // `controls` was created.
  get snapshot() {
    return desktopUpdateNoticeStore.visibleSnapshot;
  },
};

/** Shows simulated update notices instead of those of the real updater. */
export const updateSimulationPlugin = definePlugin<typeof controls>({
  id: "documentDesktop.desktopUpdateSimulation",
  meta: {
    title: "Desktop Update Simulation",
    description: "Подменяет состояние обновления в интерфейсе, не запуская настоящее обновление.",
    order: 50,
  },
  init({ provide, expose, addSettings, un }) {
    // Kept between runs of the reaction, so that changing only the state or arrival keeps the
    // `notificationId`. Going from "installed" to null and back to "installed" makes a new id, and
    // the notice can appear again.
    let outcome: DesktopUpdate["outcome"] = null;
    un(() => desktopUpdateNoticeStore.setSimulation());
    // Firing immediately applies a simulation that was already selected when the plugin starts.
    // The structural comparison skips runs in which the settings object is new but the selection
    // is equal.
    reaction(
      selection,
      ({ state, outcome: kind, arrival }) => {
        // A window shows each outcome only once, by its id. So the object is made anew only when the kind changes.
        if (kind !== (outcome?.kind ?? null)) outcome = kind && makeOutcome(kind);
        // Without a state the simulation is removed, even if an outcome is still set. Installing
        // from a simulated notice just selects the "installing" preset.
        desktopUpdateNoticeStore.setSimulation(
          state
            ? {
                snapshot: { ...presets[state], outcome },
                arrival,
                install: controls.installing,
                acknowledge: clearOutcome,
              }
            : undefined,
        );
      },
      { equals: compareStructural, fireImmediately: true },
    );
    provide(controls);
    expose("desktopUpdate", controls);
    addSettings(() => <DesktopUpdateTools />);
  },
});

function makeOutcome(kind: Outcome): DesktopUpdate["outcome"] {
  const notificationId = `devtools-update-${crypto.randomUUID()}`;
  return kind === "installed" ? { kind, version, notificationId } : { kind, notificationId };
}

const DesktopUpdateTools = observer(() => {
  // Read inside an observer, so the panel also follows changes made through `controls` or by the
  // notice itself.
  const { state, outcome, arrival } = selection();
  return (
    <>
      <RadioGroup<Preset>
        label="Состояние"
        view="segments"
        items={(Object.keys(presets) as Preset[]).map((preset) => ({ itemKey: preset, label: preset }))}
        selectedKey={state ?? undefined}
        onChange={show}
      />
      <RadioGroup<UpdateSimulation["arrival"]>
        label="Обязательное обновление появилось"
        view="segments"
        items={[
          { itemKey: "runtime", label: "во время работы" },
          { itemKey: "initial", label: "до открытия окна" },
        ]}
        selectedKey={arrival}
        onChange={(value) => void change({ arrival: value })}
      />
      <ActionRow>
        <Button onClick={controls.installed}>Обновление установлено</Button>
        <Button onClick={controls.failed}>Обновить не удалось</Button>
        <Button isDisabled={!outcome} onClick={clearOutcome}>
          Убрать итог
        </Button>
        <Button isDisabled={!state} onClick={reset}>
          Сбросить
        </Button>
      </ActionRow>
    </>
  );
});
