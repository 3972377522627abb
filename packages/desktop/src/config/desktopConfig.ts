import type { DocumentKind } from "@zorvy/constants";
import type { FileFilter, WorkerProgram } from "@zorvy/desktop-shell";
import { type UpdaterConfig, validateUpdaterConfig } from "@zorvy/updater";
import { VError } from "@zorvy/utils";
import { type AuthConfig, validateAuthConfig } from "./AuthConfig.ts";
import type { FileContext } from "./FileContext.ts";
import type { AnalyticsCounter, ProductAddresses } from "./ProductAddresses.ts";

/** The start window, or the editor for a kind of document. */
export type WindowKind = "landing" | DocumentKind;

/** The contents of a window. */
export interface WindowPage {
  /** Its file name in the folder of pages. */
  page: string;
  /** The source text of its bridge script. */
  bridgeScript: string;
}

export interface CloudDeployment {
  kind: "saas";
  auth: AuthConfig;
  /** Part of the key of the stored session. Not secret, but changing it ends every session. */
  pepper: string;
  counter?: AnalyticsCounter;
}

/** Everything that differs between products. Set once by the entry point, and constant afterwards. */
export interface DesktopConfig {
  identity: {
    productName: string;
    /** The name in folders, packages and the system's lists. */
    installerName: string;
  };
  /** The version as named by the build. */
  version: string;
  /** The commit of the build, if known. */
  commit?: string;
  addresses?: ProductAddresses;
  /**
   * The origin of the server for formulas that call an AI or import ranges of other spreadsheets. Without it, these
   * formulas are unavailable.
   */
  formulaServer?: string;
  /** The URL scheme that a browser uses to return from signing in. */
  authProtocol: string;
  /** Only the cloud-connected edition has accounts and usage statistics. */
  deployment: CloudDeployment | { kind: "onprem" } | { kind: "off" };
  /** Missing in builds that are updated in another way, such as by a package manager. */
  updater?: UpdaterConfig;
  /** What opens when no file is requested: the start window, or a new document of this kind. */
  defaultWindow: WindowKind;
  openFileFilters: readonly FileFilter[];
  /** The pages of the start window and of each kind of document. Kinds without a page can't be opened. */
  windows: Readonly<{ landing: WindowPage } & Partial<Record<DocumentKind, WindowPage>>>;
  fileContexts: Readonly<Record<DocumentKind, FileContext>>;
  /** The path of the conversion worker's script. Without it, the main process converts documents itself. */
  fileConversionEntry?: string;
  /** Loads the worker's code if it runs in the main process. */
  loadConversion?: () => Promise<WorkerProgram>;
  /** The path of the script that accesses users' files. Without it, the main process accesses them itself. */
  userFilesEntry?: string;
  /** The path of the print helper's script. Without it, printing is unavailable. */
  printHelperEntry?: string;
}

let bound: DesktopConfig | undefined;

/** Validates the configuration, and makes it the one that `desktopConfig` returns. Throws if it is invalid. */
export function bindDesktopConfig(config: DesktopConfig): void {
  if (config.updater) validateUpdaterConfig(config.updater);
  if (config.deployment.kind === "saas") validateAuthConfig(config.deployment.auth);
  if (config.formulaServer !== undefined) validateFormulaServer(config.formulaServer);
  bound = config;
}

export function desktopConfig(): DesktopConfig {
  if (!bound) throw new VError("Desktop config is not bound yet");
  return bound;
}

/** Throws if cells would be sent over an unencrypted connection. Only a server on this machine may use one. */
export function validateFormulaServer(server: string): void {
  const { protocol, origin, hostname } = URL.canParse(server) ? new URL(server) : new URL("about:blank");
  if (origin === server && (protocol === "https:" || hostname === "127.0.0.1")) return;
  throw new VError("Desktop formula server must be a bare https origin", { additional: { server } });
}
