import type { Addresses, AuthConfig, Counter, DesktopConfig } from "@zorvy/desktop";
import { VError } from "@zorvy/utils";

type Edition = "public" | "testing";

/**
 * What differs from one build to another. The build reads it from the JSON file that ZORVY_BUILD_VALUES names. No address
 * has a default: what would lead to a missing one isn't offered.
 */
export interface BuildValues {
  /** Without it, that of the package. */
  version?: string;
  /** Without it, that of the checkout. */
  commit?: string;
  edition?: Edition;
  deployment?: DesktopConfig["deployment"]["kind"];
  addresses?: Addresses;
  counter?: Counter;
  /** The account service of each edition. Only the deployment "saas" needs one. */
  auth?: Partial<Record<Edition, Omit<AuthConfig, "redirectUri" | "origin" | "scopes" | "environment">>>;
}

const SCOPES = ["login:info", "login:email", "login:avatar", "cloud_api.scrivo:features.desktop"];

/** The configuration of one build. Throws when its values don't fit together. */
export function withBuildValues(config: DesktopConfig, values: BuildValues): DesktopConfig {
  const { version = config.version, commit, addresses } = values;
  return { ...config, version, commit, addresses, deployment: deploymentOf(values, config.authProtocol) };
}

function deploymentOf(values: BuildValues, scheme: string): DesktopConfig["deployment"] {
  const { deployment: kind = "off", edition = "public", counter } = values;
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
  return { kind, auth, counter };
}
