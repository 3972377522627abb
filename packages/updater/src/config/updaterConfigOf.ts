import { VError } from "@zorvy/utils";
import type { Edition, UpdateChannel } from "../values.ts";
import type { UpdaterConfig } from "./UpdaterConfig.ts";

/** The settings for updates in a build. */
export interface UpdaterBuildValues {
  edition?: Edition;
  /** The update server and trusted keys of each edition. Missing in builds that are updated in another way. */
  updater?: Partial<Record<Edition, Omit<UpdaterConfig, "identity" | "allowedChannels">>>;
}

const CHANNELS: Record<Edition, readonly UpdateChannel[]> = { public: ["stable", "beta"], testing: ["nightly"] };

/** Returns `undefined` if the build has no updater. Throws if its settings are inconsistent. */
export function updaterConfigOf(
  { updater, edition = "public" }: UpdaterBuildValues,
  product: string,
  version: string,
): UpdaterConfig | undefined {
  if (!updater) return;
  const source = updater[edition];
  if (!source) throw new VError("Desktop build carries an unknown update edition", { additional: { edition } });
  const roles = Object.entries(source.root.roles).flatMap(([role, { keyIds }]) => (keyIds.length ? [] : role));
  if (roles.length) {
    throw new VError("Desktop build has update roles without trusted keys", { additional: { edition, roles } });
  }
  return { ...source, identity: { product, edition, version }, allowedChannels: CHANNELS[edition] };
}
