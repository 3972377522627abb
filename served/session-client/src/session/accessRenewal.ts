import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { NetworkError } from "../errors/NetworkError.ts";
import type { SessionApiClient } from "../requests/SessionApiClient.ts";
import type { SessionStore } from "./SessionStore.ts";

/**
 * Makes what gets new access to the session when the server no longer takes the token. Requests that fail together
 * share one renewal. `setPermissions` is told what the user may do now. The client must be one that doesn't renew by
 * itself.
 */
export function accessRenewal(
  client: SessionApiClient,
  store: SessionStore,
  setPermissions: (permissions: unknown) => void,
): () => Promise<void> {
  let running: Promise<void> | undefined;
  const renew = async () => {
    try {
      const answer = await client.session.retryAuth(store.requestPath ?? "", {});
      if (!answer) throw new VError("The server's answer is empty");
      const { token, ttl, requestPath, response } = answer;
      store.setAccess({ session: response, token, tokenTtl: ttl, requestPath });
      setPermissions(response.permissions);
    } catch (error) {
      const { status, message } = error as NetworkError;
      logger.error(`Auth failed: Code: ${status}, Status Text: ${message}`, "auth", { error });
      throw error;
    }
  };
  return () => (running ??= renew().finally(() => (running = undefined)));
}
