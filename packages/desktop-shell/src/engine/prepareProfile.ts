import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** Disables features that a browser offers, but an application's window shouldn't. */
const PREFERENCES = {
  translate: { enabled: false },
  credentials_enable_service: false,
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
  // The application prints by itself. In a new window, the print shortcut may be pressed before the page can handle it.
  printing: { enabled: false },
};

const LOCAL_STATE = { user_experience_metrics: { reporting_enabled: false } };

/**
 * Disables the browser's "Save page" dialog: if its shortcut is pressed before the page has loaded, the window stays
 * empty. Only possible on Linux, because pages on other systems use the browser's dialogs to choose files.
 */
const DIALOGS = process.platform === "linux" ? { select_file_dialogs: { allowed: false } } : {};

/**
 * Prepares the browser's profile: writes the preferences of a new one, and corrects those of an existing one. The
 * browser must not be running.
 */
export function prepareProfile(folder: string): void {
  const preferences = join(folder, "Default", "Preferences");
  if (existsSync(preferences)) change(preferences, corrected);
  else provide(preferences, PREFERENCES);
  const localState = join(folder, "Local State");
  if (existsSync(localState)) change(localState, withoutDialogs);
  else provide(localState, { ...LOCAL_STATE, ...DIALOGS });
}

function provide(path: string, content: object): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(content));
}

/** Whether `prepareProfile` would change nothing in this profile. Used if the browser is already running. */
export function isProfilePrepared(folder: string): boolean {
  const needsNone = (path: string, changed: (content: any) => object | undefined) =>
    !changed(JSON.parse(readFileSync(path, "utf8")));
  try {
    return (
      needsNone(join(folder, "Default", "Preferences"), corrected) &&
      needsNone(join(folder, "Local State"), withoutDialogs)
    );
  } catch {
    return false;
  }
}

/** Replaces the content of a JSON file, unless `changed` returns `undefined`. */
function change(path: string, changed: (content: any) => object | undefined): void {
  try {
    const content = changed(JSON.parse(readFileSync(path, "utf8")));
    if (!content) return;
    const draft = `${path}.draft`;
    writeFileSync(draft, JSON.stringify(content));
    renameSync(draft, path);
  } catch {
    // The browser itself replaces unreadable preferences. On a full disk, they stay as they are.
  }
}

/**
 * Removes the zoom factor that the browser applies to all pages, which pages can neither detect nor reset, and disables
 * printing in older profiles. Returns `undefined` if there is nothing to correct.
 */
function corrected({ partition, ...preferences }: any): object | undefined {
  const { per_host_zoom_levels: zoomed, default_zoom_level: usual, ...others } = partition ?? {};
  if (!zoomed && !usual && preferences.printing?.enabled === false) return undefined;
  const printing = { ...preferences.printing, ...PREFERENCES.printing };
  return { ...preferences, printing, ...(partition && { partition: others }) };
}

function withoutDialogs(state: any): object | undefined {
  const isDone = !("select_file_dialogs" in DIALOGS) || state.select_file_dialogs?.allowed === false;
  return isDone ? undefined : { ...state, ...DIALOGS };
}
