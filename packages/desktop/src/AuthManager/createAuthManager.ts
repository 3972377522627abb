import type { CloudDeployment } from "../config/desktopConfig.ts";
import { SecureStorage } from "../SecureStorage/SecureStorage.ts";
import { AuthManager } from "./AuthManager.ts";
import { SecureCredentials } from "./SecureCredentials.ts";

/** The account of one edition, whose session is kept in the folder. */
export function createAuthManager(
  { auth: config, pepper }: CloudDeployment,
  device: { deviceId: string; deviceName: string },
  folder: string,
): AuthManager {
  return new AuthManager({ config, device, storage: new SecureCredentials(config, new SecureStorage(folder, pepper)) });
}
