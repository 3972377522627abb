/*
 * Measures the path from a new AuthRuntime to an authenticated session when a session is already
 * on disk and the network gives nothing back. storeSession binds the configuration and fills a
 * temporary folder, and the run then starts a runtime on that folder. The run can finish only if
 * the stored session is accepted before its online check ends.
 */
import { createServer } from "node:net";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { when } from "@zorvy/signals";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { bindDesktopConfig, type DesktopConfig } from "../config/desktopConfig.ts";
import { testAuthConfig } from "../config/testing/testAuthConfig.ts";
import { SecureStorage } from "../SecureStorage/SecureStorage.ts";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { AuthRuntime } from "./AuthRuntime.ts";
import { SecureCredentials } from "./SecureCredentials.ts";

/** Stores a session whose account service never responds, as an earlier run of the application would. */
async function storeSession(): Promise<SettingsManager> {
  // Accepts TCP connections but writes nothing, so the TLS handshake of an https request stays
  // pending instead of failing at once. unref lets the process exit while the server still
  // listens.
  const server = createServer().unref();
  await new Promise<void>((resolve) => void server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as { port: number };
  const auth = { ...testAuthConfig, userInfoOrigin: `https://127.0.0.1:${port}` };
  const deployment = { kind: "saas", auth, pepper: "" };
  bindDesktopConfig({ identity: { productName: "Product" }, deployment } as DesktopConfig);
  const folder = temporaryFolder();
  const profile = { id: "7", name: "Анна", email: "anna@mail.invalid" };
  const session = { accessToken: "token", expiresAt: null, verifiedAt: 1, profile };
  await new SecureCredentials(auth, new SecureStorage(folder, "")).commit(session);
  const settings = new SettingsManager(folder);
  await settings.auth.getOrCreateDeviceId();
  return new SettingsManager(folder);
}

export default [
  {
    name: "what a stored session adds to the start, with a service that never answers",
    limit: 20,
    // Later rounds would find all modules loaded.
    rounds: 1,
    prepare: storeSession,
    // initialize doesn't wait for the restore, so the end of the measurement is the published
    // state, not the returned promise.
    async run(settings) {
      const runtime = new AuthRuntime();
      await runtime.initialize(settings);
      await when(() => runtime.session.auth.kind === "authenticated");
    },
  },
] satisfies Benchmark<SettingsManager>[];
