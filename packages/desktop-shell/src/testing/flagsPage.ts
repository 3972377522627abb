import { bindPageTable, featureFlagsChannels } from "@zorvy/desktop-ipc";

/** A page that requests the feature flags and receives changes, but never responds to them. */
export default function flagsPage(): void {
  const { Connect, Changed } = bindPageTable(featureFlagsChannels());
  Changed.handle((flags) => {
    Object.assign(globalThis, { changed: flags });
    return new Promise(() => {});
  });
  Object.assign(globalThis, { connect: () => Connect.ask() });
}
