import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** What a browser offers its user of its own accord, and an application's window doesn't. */
const PREFERENCES = {
  translate: { enabled: false },
  credentials_enable_service: false,
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
};

const LOCAL_STATE = { user_experience_metrics: { reporting_enabled: false } };

/** Writes what the browser finds in its profile when it starts: in a new one our preferences. It mustn't run yet. */
export function prepareProfile(folder: string): void {
  const preferences = join(folder, "Default", "Preferences");
  if (existsSync(preferences)) forgetZoom(preferences);
  else provide(preferences, PREFERENCES);
  provide(join(folder, "Local State"), LOCAL_STATE);
}

function provide(path: string, content: object): void {
  if (existsSync(path)) return;
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(content));
}

/** Pages can't set back the factor by which the browser has once made all of them larger, nor do they know of it. */
function forgetZoom(path: string): void {
  try {
    const { partition, ...preferences } = JSON.parse(readFileSync(path, "utf8"));
    const { per_host_zoom_levels: zoomed, default_zoom_level: usual, ...others } = partition ?? {};
    if (!zoomed && !usual) return;
    const draft = `${path}.draft`;
    writeFileSync(draft, JSON.stringify({ ...preferences, partition: others }));
    renameSync(draft, path);
  } catch {
    // The browser itself sees to preferences that can't be read. On a full disk, a wrong size is better than no window.
  }
}
