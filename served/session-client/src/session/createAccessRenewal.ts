import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { NetworkError } from "../errors/NetworkError.ts";
import type { SessionApiClient } from "../requests/SessionApiClient.ts";
import type { SessionStore } from "./SessionStore.ts";

/**
 * Returns a function that renews the access to the session when the server has rejected the token. Concurrent calls
 * share one request. `setPermissions` is called with the user's new permissions. `client` must not renew its own token.
 */
export function createAccessRenewal(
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
