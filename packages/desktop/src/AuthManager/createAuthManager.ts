import type { CloudDeployment } from "../config/desktopConfig.ts";
import { SecureStorage } from "../SecureStorage/SecureStorage.ts";
import { AuthManager } from "./AuthManager.ts";
import { SecureCredentials } from "./SecureCredentials.ts";

/** Creates the account manager of an edition, which stores its session in `folder`. */
export function createAuthManager(
  { auth: config, pepper }: CloudDeployment,
  device: { deviceId: string; deviceName: string },
  folder: string,
): AuthManager {
  return new AuthManager({ config, device, storage: new SecureCredentials(config, new SecureStorage(folder, pepper)) });
}
