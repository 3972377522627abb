/*
 * Accepts a value only if it is exactly the origin that the URL parser derives from it; any other
 * value throws an error that carries it.
 */
import { VError } from "@zorvy/utils";

/** Returns a valid https origin of a service, or throws with the reason why it isn't. */
export function validateCloudApiOrigin(value: unknown): string {
  const refuse = (message: string, cause?: unknown) =>
    new VError(message, { cause, additional: { cloudApiOrigin: value } });
  if (typeof value !== "string" || !value) throw refuse("Cloud API origin is missing");
  let url: URL;
  try {
    url = new URL(value);
  } catch (error) {
    throw refuse("Cloud API origin is not a URL", error);
  }
  if (url.protocol !== "https:") throw refuse("Cloud API origin must use HTTPS");
  if (url.username || url.password) throw refuse("Cloud API origin must not contain credentials");
  if (url.port) throw refuse("Cloud API origin must not contain a custom port");
  // Parsing lowercases the host and drops the default port, so capitals, `:443` or a trailing
  // slash get this far and are refused here.
  if (url.origin !== value) throw refuse("Cloud API endpoint must be an origin without a path, query or hash");
  return value;
}
