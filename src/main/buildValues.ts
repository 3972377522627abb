import type { Addresses, AuthConfig, Counter, DesktopConfig } from "@zorvy/desktop";
import { type Edition, type UpdaterBuildValues, updaterConfigOf } from "@zorvy/updater";
import { normalizeVersion, VError } from "@zorvy/utils";

/**
 * What differs from one build to another. The build reads it from the JSON file that ZORVY_BUILD_VALUES names. No
 * address has a default: what would lead to a missing one isn't offered.
 */
export interface BuildValues extends UpdaterBuildValues {
  /** Without it, that of the package. */
  version?: string;
  /** Without it, that of the checkout. */
  commit?: string;
  /** How text documents are edited: with "crdt" as copies that can be merged. Without it, as "legacy". */
  mode?: "legacy" | "crdt";
  /** Whether the edits of a local text document go through the client of a session's server too, to the application. */
  desktopSync?: boolean;
  /** Whether users may write in a document that a server only lets them view, and save that as a copy. */
  drafts?: boolean;
  deployment?: DesktopConfig["deployment"]["kind"];
  addresses?: Addresses;
  /** Where formulas find an AI and other spreadsheets. */
  formulaServer?: string;
  counter?: Counter;
  /** The account service of each edition. Only the deployment "saas" needs one. */
  auth?: Partial<Record<Edition, Omit<AuthConfig, "redirectUri" | "origin" | "scopes" | "environment">>>;
  /**
   * Any text that goes into the key of the stored session. It is no secret; a release that changes it signs everybody
   * out.
   */
  pepper?: string;
}

const SCOPES = ["login:info", "login:email", "login:avatar", "cloud_api.scrivo:features.desktop"];

/** The configuration of one build. Throws when its values don't fit together. */
export function withBuildValues(config: DesktopConfig, values: BuildValues): DesktopConfig {
  const { version = config.version, commit, addresses, formulaServer } = values;
  const deployment = deploymentOf(values, config.authProtocol);
  const updater = updaterConfigOf(values, config.identity.installerName, normalizeVersion(version));
  return { ...config, version, commit, addresses, formulaServer, deployment, updater };
}

/** The accounts of a build's edition. */
export function deploymentOf(values: BuildValues, scheme: string): DesktopConfig["deployment"] {
  const { deployment: kind = "off", edition = "public", counter, pepper = "" } = values;
  if (kind === "off" || kind === "onprem") return { kind };
  if (kind !== "saas") throw new VError("Desktop build carries an unknown deployment kind", { additional: { kind } });
  const profile = values.auth?.[edition];
  if (!profile) throw new VError("Desktop build carries an unknown auth edition", { additional: { edition } });
  const auth: AuthConfig = {
    ...profile,
    redirectUri: `${scheme}://authorization/`,
    origin: "lumoko_scrivo",
    scopes: SCOPES,
    environment: edition === "public" ? "production" : "testing",
  };
  return { kind, auth, pepper, counter };
}
