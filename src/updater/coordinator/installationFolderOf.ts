import type { InstallationIdentity } from "@zorvy/updater";

/** Returns the folder in which a package installs the application. */
export function installationFolderOf(installation: InstallationIdentity): string {
  if (installation.kind !== "linux")
    throw new Error(`Nothing is known of installations of the kind ${installation.kind}`);
  return `/opt/${installation.packageName}`;
}
