/*
 * Overrides the rights of the editing session from the console or from a radio group. Both ways
 * end in `setPermissions`, which waits for unconfirmed edits before it replaces the whole set of
 * rights. Nothing is stored here: the current rights are always read back from the session.
 */
import { RadioGroup } from "@zorvy/design-system";
import { editingSession, sessionAppStore } from "@zorvy/session-editor";
import { when } from "@zorvy/signals";
import { definePlugin } from "../../host/Plugin.ts";
import { Facts } from "../../values/Facts.tsx";

/**
 * The rights in each preset must be in the order of `RIGHTS`, because the settings compare the
 * joined keys to find the selected preset.
 */
const PRESETS = {
  viewWithoutDownload: { label: "View only", rights: { view: true } },
  viewWithDownload: { label: "View + Download", rights: { view: true, download: true } },
  full: { label: "Full access", rights: { view: true, download: true, edit: true } },
} as const;

type Preset = keyof typeof PRESETS;

const names = Object.keys(PRESETS) as Preset[];

const RIGHTS = ["view", "download", "edit"] as const;
type Right = (typeof RIGHTS)[number];

/**
 * Filtering `RIGHTS` gives a fixed order, whatever the session's own order is.
 */
const currentRights = () => RIGHTS.filter((right) => editingSession.may(right));

const rightsOf = (rights: readonly Right[]) => Object.fromEntries(rights.map((right) => [right, true]));

/** The server takes no more edits from a user who may only view, so those that are written come first. */
async function setPermissions(rights: Readonly<Record<string, boolean>>): Promise<void> {
  // Without a `sync`, or with nothing unconfirmed, the wait ends at once.
  await when(() => !editingSession.sync?.unconfirmedSize);
  editingSession.setPermissions(rights);
}

/** Lets the page believe that its user may do less, or more, until the server says again what they may. */
export const sessionPermissions = definePlugin({
  id: "core.sessionPermissions",
  meta: {
    title: "Session Permissions",
    description: "Доступные действия, пока сервер не сообщит их снова: `devtools.permissions`.",
    order: 41,
  },
  init({ expose, addSettings }) {
    const choose = (preset: Preset) => setPermissions(PRESETS[preset].rights);
    expose("permissions", {
      set: setPermissions,
      none: () => setPermissions({}),
      toggle(right: Right) {
        const others = currentRights().filter((other) => other !== right);
        // The new set is computed before the wait in `setPermissions`. With view and download,
        // toggling download leaves view, and toggling edit gives all three.
        return setPermissions(rightsOf(editingSession.may(right) ? others : [...others, right]));
      },
      hasNone: () => currentRights().length === 0,
      levels: { none: {}, ...Object.fromEntries(names.map((preset) => [preset, PRESETS[preset].rights])) },
      ...Object.fromEntries(names.map((preset) => [preset, () => choose(preset)])),
    });
    addSettings(() => {
      // View and download join to "view,download", which selects "View + Download". A mix such as
      // view and edit matches no preset, so no item is selected.
      const may = currentRights();
      return (
        <>
          <RadioGroup
            label="Session permissions"
            isLabelHidden
            view="segments"
            items={names.map((preset) => ({ itemKey: preset, label: PRESETS[preset].label }))}
            selectedKey={names.find((preset) => Object.keys(PRESETS[preset].rights).join() === may.join())}
            onChange={(preset) => void choose(preset)}
          />
          <Facts facts={{ "Session mode": sessionAppStore.status?.mode ?? "—" }} />
        </>
      );
    });
  },
});
