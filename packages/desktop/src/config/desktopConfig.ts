import type { DocumentKind } from "@zorvy/constants";
import type { FileFilter, WorkerProgram } from "@zorvy/desktop-shell";
import { type UpdaterConfig, validateUpdaterConfig } from "@zorvy/updater";
import { VError } from "@zorvy/utils";
import type { Addresses, Counter } from "./Addresses.ts";
import { type AuthConfig, validateAuthConfig } from "./AuthConfig.ts";
import type { FileContext } from "./FileContext.ts";

/** The start window, or the editor of a kind of document. */
export type WindowKind = "landing" | DocumentKind;

/** What a window shows. */
export interface WindowPage {
  /** Its file in the folder of pages. */
  page: string;
  /** The text of its bridge script. */
  bridgeScript: string;
}

export interface CloudDeployment {
  kind: "saas";
  auth: AuthConfig;
  /** Goes into the key of the stored session. It is no secret, but every session ends when it changes. */
  pepper: string;
  counter?: Counter;
}

/** What makes this program the product that it is. The entry binds it once, and nothing in it changes. */
export interface DesktopConfig {
  identity: {
    productName: string;
    /** The name for folders, packages and the system's lists. */
    installerName: string;
  };
  /** As the build names it. */
  version: string;
  /** What it was built from, where that is known. */
  commit?: string;
  addresses?: Addresses;
  /**
   * The origin of the server that answers formulas: for an AI, and with ranges of other spreadsheets. Without it nobody
   * does.
   */
  formulaServer?: string;
  /** The scheme of the addresses with which a browser returns from signing in. */
  authProtocol: string;
  /** Only a cloud-connected edition knows accounts, and counts its use. */
  deployment: CloudDeployment | { kind: "onprem" } | { kind: "off" };
  /** Absent in builds that update in another way, as by a system's package manager. */
  updater?: UpdaterConfig;
  /** What opens when no file is asked for: the start window, or an empty document of this kind. */
  defaultWindow: WindowKind;
  openFileFilters: readonly FileFilter[];
  /** What shows the start window, and each kind of document. Files of a kind that has nothing here are refused. */
  windows: Readonly<{ landing: WindowPage } & Partial<Record<DocumentKind, WindowPage>>>;
  fileContexts: Readonly<Record<DocumentKind, FileContext>>;
  /** The path of the conversion worker's script. Without it the main process does the worker's work itself. */
  fileConversionEntry?: string;
  /** Loads the worker's program for that. */
  loadConversion?: () => Promise<WorkerProgram>;
  /** The path of the script that touches users' files. Without it the main process does that itself. */
  userFilesEntry?: string;
  /** The path of the print helper's script. Without it nothing is printed. */
  printHelperEntry?: string;
}

let bound: DesktopConfig | undefined;

/** Checks the configuration and makes it the one that `desktopConfig` returns. Throws the first rule that it breaks. */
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

/** Throws when cells would travel over an open connection. Only a server on this machine may have one. */
export function validateFormulaServer(server: string): void {
  const { protocol, origin, hostname } = URL.canParse(server) ? new URL(server) : new URL("about:blank");
  if (origin === server && (protocol === "https:" || hostname === "127.0.0.1")) return;
  throw new VError("Desktop formula server must be a bare https origin", { additional: { server } });
}
