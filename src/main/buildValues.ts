import type { AnalyticsCounter, AuthConfig, DesktopConfig, ProductAddresses } from "@zorvy/desktop";
import { type Edition, type UpdaterBuildValues, updaterConfigOf } from "@zorvy/updater";
import { normalizeVersion, VError } from "@zorvy/utils";

/**
 * The values that differ between builds. The build reads them from the JSON file in the environment variable
 * ZORVY_BUILD_VALUES. Addresses have no default. Commands that need a missing address aren't offered.
 */
export interface BuildValues extends UpdaterBuildValues {
  /** By default, the version of the package. */
  version?: string;
  /** By default, the commit of the checkout. */
  commit?: string;
  /** How text documents are edited: "crdt" uses copies that can be merged. The default is "legacy". */
  mode?: "legacy" | "crdt";
  /**
   * Whether the edits of a local text document are also sent through the client of the session server, to the
   * application.
   */
  desktopSync?: boolean;
  /** Whether users may edit a document that they can only view on the server, and save the result as a copy. */
  drafts?: boolean;
  deployment?: DesktopConfig["deployment"]["kind"];
  addresses?: ProductAddresses;
  /** The server that formulas use for AI functions and other spreadsheets. */
  formulaServer?: string;
  counter?: AnalyticsCounter;
  /** The account service of each edition. Only required for the deployment "saas". */
  auth?: Partial<Record<Edition, Omit<AuthConfig, "redirectUri" | "origin" | "scopes" | "environment">>>;
  /**
   * Any text, which becomes part of the key of the stored session. It isn't secret. If a release changes it, all users
   * are signed out.
   */
  pepper?: string;
}

const SCOPES = ["login:info", "login:email", "login:avatar", "cloud_api.scrivo:features.desktop"];

/** Returns the configuration of a build. Throws if its values contradict each other. */
export function withBuildValues(config: DesktopConfig, values: BuildValues): DesktopConfig {
  const { version = config.version, commit, addresses, formulaServer } = values;
  const deployment = deploymentOf(values, config.authProtocol);
  const updater = updaterConfigOf(values, config.identity.installerName, normalizeVersion(version));
  return { ...config, version, commit, addresses, formulaServer, deployment, updater };
}

/** Returns the account settings of a build's edition. */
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
