import { VError } from "@zorvy/utils";
import type { Edition, UpdateChannel } from "../values.ts";
import type { UpdaterConfig } from "./UpdaterConfig.ts";

/** What a build says about its updates. */
export interface UpdaterBuildValues {
  edition?: Edition;
  /**
   * Where installed copies of each edition find updates, and whose signatures these need. Absent in builds that update
   * in another way.
   */
  updater?: Partial<Record<Edition, Omit<UpdaterConfig, "identity" | "allowedChannels">>>;
}

const CHANNELS: Record<Edition, readonly UpdateChannel[]> = { public: ["stable", "beta"], testing: ["nightly"] };

/** Nothing when the build has no updater. Throws when its values don't fit together. */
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
