import { SyntheticErrorResponse } from "../errors/SyntheticErrorResponse.ts";

/** Returns the response, or throws another one that has failed. */
export type ResponseMiddleware = (response: Response) => Response | Promise<Response>;

const HOUR = 3_600_000;

/**
 * Rejects responses in the last hour before the token expires, according to the server's clock, so that the token is
 * renewed in time. `getExpiry` returns the expiry in milliseconds since 1970.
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
