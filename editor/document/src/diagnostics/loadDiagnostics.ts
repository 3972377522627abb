import { FeatureFlagKey } from "@zorvy/constants";
import { loadFormulas } from "@zorvy/core";
import { featureFlags } from "@zorvy/editor-shared";

/** Loads the aids for developers that a flag, or "true" under a key of the local storage, has switched on. */
export async function loadDiagnostics(): Promise<void> {
  if (isOn("zrv-time-metrics")) (await import("./RecordingTimeMetrics.ts")).recordTimes();
  if (isOn("zrv-show-hits-canvas")) (await import("./showHits.ts")).showHits();
  const hasFormulas = featureFlags.isOn(FeatureFlagKey.FORMULAE);
  if (hasFormulas) await loadFormulas();
  const samples = {
    formula: hasFormulas && isOn(FeatureFlagKey.FORMULAE),
    link: isOn("zrv-sample-link"),
    headers: isOn("zrv-sample-headers"),
  };
  if (Object.values(samples).includes(true)) await (await import("./samples.ts")).addSamples(samples);
}

function isOn(key: string): boolean {
  try {
    return localStorage.getItem(key) === "true";
  } catch {
    return false;
  }
}
