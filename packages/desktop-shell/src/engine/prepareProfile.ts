import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** What a browser offers its user of its own accord, and an application's window doesn't. */
const PREFERENCES = {
  translate: { enabled: false },
  credentials_enable_service: false,
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
  // The application prints itself. In a new window the keys for it may come before the page that would take them.
  printing: { enabled: false },
};

const LOCAL_STATE = { user_experience_metrics: { reporting_enabled: false } };

/**
 * Takes the browser's own "save page" from it, whose dialog keeps a window empty for good when its keys come before the
 * page. Only on Linux do pages choose their files without the browser's dialogs.
 */
const DIALOGS = process.platform === "linux" ? { select_file_dialogs: { allowed: false } } : {};

/** Writes what the browser finds in its profile when it starts: in a new one our preferences. It mustn't run yet. */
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

/** Whether a browser that runs already has found in its profile what `prepareProfile` would see to. */
export function isPrepared(folder: string): boolean {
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

/** Replaces what a file holds, unless it is to stay as it is. */
function change(path: string, changed: (content: any) => object | undefined): void {
  try {
    const content = changed(JSON.parse(readFileSync(path, "utf8")));
    if (!content) return;
    const draft = `${path}.draft`;
    writeFileSync(draft, JSON.stringify(content));
    renameSync(draft, path);
  } catch {
    // The browser itself sees to preferences that can't be read. On a full disk, a wrong size is better than no window.
  }
}

/**
 * Pages can't set back the factor by which the browser has once made all of them larger, nor do they know of it. Older
 * profiles let the browser print.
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
