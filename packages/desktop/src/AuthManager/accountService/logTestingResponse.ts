import { logger } from "@zorvy/signals";
import { isPlainObject, toError } from "@zorvy/utils";

/** Headers that may hold a secret. */
const SECRET_HEADER = /cookie|auth|location/i;

/**
 * Logs a response of the account service's testing environment. Users send the log in their reports, so members for
 * which `isPublic` returns `false` are logged without their values. Consumes the body: pass a clone.
 */
export async function logTestingResponse(
  message: string,
  url: URL,
  response: Response,
  isPublic: (member: string) => boolean,
): Promise<void> {
  const { status, statusText, ok, redirected, type } = response;
  const headers = Object.fromEntries([...response.headers].filter(([name]) => !SECRET_HEADER.test(name)));
  const body = await response.text().then(
    (text) => describeBody(text, isPublic),
    (error) => ({ readError: toError(error).message }),
  );
  const additional = { url: url.href, status, statusText, ok, redirected, type, headers, body };
  logger.info(message, "desktop", { additional });
}

function describeBody(text: string, isPublic: (member: string) => boolean): object {
  let json: unknown;
  try {
    json = JSON.parse(text);
  } catch {}
  if (!isPlainObject(json)) return { length: text.length };
  const members = Object.entries(json);
  const withheld = members.flatMap(([name]) => (isPublic(name) ? [] : name));
  return { ...Object.fromEntries(members.filter(([name]) => isPublic(name))), ...(withheld.length && { withheld }) };
}
