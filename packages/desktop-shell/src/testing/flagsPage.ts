import { bindPageTable, featureFlagsChannels } from "@zorvy/desktop-ipc";

/** A page that asks the main process for the feature flags, and hears of changes but never answers them. */
export default function flagsPage(): void {
  const { Connect, Changed } = bindPageTable(featureFlagsChannels());
  Changed.handle((flags) => {
    Object.assign(globalThis, { changed: flags });
    return new Promise(() => {});
  });
  Object.assign(globalThis, { connect: () => Connect.ask() });
}
