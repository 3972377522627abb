/*
 * Builds the plugin around an optional session. With a session, the panel offers presets of
 * rights, and a `permissions` object is exposed to set them from code. The mode is handled in
 * either case, through the service for changes and the store for reading. Rights aren't cached:
 * both the panel and the exposed functions read them from the session when they run.
 */
import { RadioGroup } from "@zorvy/design-system";
import { type AppMode, appModeService, appStore } from "@zorvy/editor-shared";
import { definePlugin } from "../../host/Plugin.ts";
import { FactList } from "../../values/FactList.tsx";
import type { Right, SessionRights } from "./SessionRights.ts";

/**
 * The order within `rights` matters, as the panel compares the lists as joined text. It has to be
 * the order in which the session reports its rights.
 */
const PRESETS = {
  viewWithoutDownload: { label: "View only", rights: ["view"] },
  viewWithDownload: { label: "View + Download", rights: ["view", "download"] },
  full: { label: "Full access", rights: ["view", "download", "edit"] },
} as const;

type Preset = keyof typeof PRESETS;

/**
 * Keeps the order of `PRESETS`, which is also the order of the segments. The cast is needed
 * because `Object.keys` returns plain strings.
 */
const PRESET_NAMES = Object.keys(PRESETS) as Preset[];

/** Reasons why a document can't be edited. Other reasons are shown unchanged. */
const REASONS: Readonly<Record<string, string>> = {
  "view-mode": "View mode",
  "revision-preview": "Revision preview",
  deadlock: "Deadlock",
  "document-not-loaded": "Document not loaded",
  offline: "Offline",
  "local-file-write-access": "Local file write access",
};

/**
 * The promise or other result is dropped, so this serves as a handler that returns nothing.
 */
const setMode = (mode: AppMode) => void appModeService.changeMode(mode);

/**
 * Shows and changes the user's rights and the editing mode, and shows why the document can't be edited. Without a
 * session, only the mode is available.
 */
export const permissionsPlugin = (session?: SessionRights) =>
  definePlugin({
    id: "core.permissionsMode",
    meta: {
      title: "Permissions and Mode",
      description: "Session permissions — доступные действия; Opened as — текущий режим документа.",
      order: 40,
    },
    init({ expose, addSettings }) {
      expose("mode", {
        view: () => setMode("View"),
        edit: () => setMode("Edit"),
        get current() {
          return appStore.appMode;
        },
      });
      // Without a session there is no `permissions` object at all, so code that uses it has to
      // check for it.
      if (session) expose("permissions", permissionsApi(session));
      // A preset is selected if its joined rights equal the session's: "view,download" selects
      // "View + Download". A combination such as "view,edit" equals none, and no segment is
      // selected.
      addSettings(() => (
        <>
          {session && (
            <RadioGroup
              label="Session permissions"
              view="segments"
              items={PRESET_NAMES.map((preset) => ({ itemKey: preset, label: PRESETS[preset].label }))}
              selectedKey={PRESET_NAMES.find((preset) => PRESETS[preset].rights.join() === session.rights.join())}
              onChange={(preset) => void session.setRights(PRESETS[preset].rights)}
            />
          )}
          <RadioGroup<AppMode>
            label="Opened as"
            view="segments"
            isDisabled={appModeService.isPending}
            items={[
              { itemKey: "View", label: "View" },
              { itemKey: "Edit", label: "Edit", isDisabled: appModeService.isChangeModeDisabled },
            ]}
            selectedKey={appStore.appMode}
            onChange={setMode}
          />
          <h3>State</h3>
          <FactList
            facts={{
              "Opened as": appStore.appMode,
              ...(session && { "Session mode": session.mode ?? "—" }),
              Readonly: `${appStore.isReadonly}`,
              "Readonly dependencies":
                appStore.readonlyDependencies.map((name) => REASONS[name] ?? name).join(", ") || "—",
            }}
          />
        </>
      ));
    },
  });

/** Returns functions to set rights, including one for each preset. */
function permissionsApi(session: SessionRights) {
  const set = (rights: readonly Right[]) => session.setRights(rights);
  // The functions named after presets are spread last, so a preset called `set` or `toggle` would
  // replace that member. `levels` holds the lists themselves, with an additional empty one for
  // `none`.
  return {
    set,
    none: () => set([]),
    toggle(right: Right) {
      // Removes the right if it is there and otherwise appends it. With ["view"], toggling
      // "download" gives ["view", "download"], and toggling it again gives ["view"].
      const others = session.rights.filter((other) => other !== right);
      return set(session.rights.includes(right) ? others : [...others, right]);
    },
    hasNone: () => session.rights.length === 0,
    levels: { none: [], ...Object.fromEntries(PRESET_NAMES.map((preset) => [preset, PRESETS[preset].rights])) },
    ...Object.fromEntries(PRESET_NAMES.map((preset) => [preset, () => set(PRESETS[preset].rights)])),
  };
}
