import { SyntheticErrorResponse } from "../errors/SyntheticErrorResponse.ts";

/** Returns the response, or throws a failed one in its place. */
export type ResponseMiddleware = (response: Response) => Response | Promise<Response>;

const HOUR = 3_600_000;

/**
 * Fails answers that come within the token's last hour, by the server's clock, so that the token is renewed before it
 * ends. `getExpiry` returns its last moment in milliseconds since the epoch.
 */
export function tokenExpiryMiddleware(getExpiry: () => number | undefined): ResponseMiddleware {
  return (response) => {
    const expiry = getExpiry();
    if (!expiry) throw new SyntheticErrorResponse(401, "Token expiration is not set");
    const serverDate = Date.parse(response.headers.get("date") ?? "");
    if (expiry - HOUR < serverDate) throw new SyntheticErrorResponse(401, "Token expired");
    return response;
  };
}
