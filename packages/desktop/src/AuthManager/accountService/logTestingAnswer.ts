import { logger } from "@zorvy/signals";
import { isPlainObject, toError } from "@zorvy/utils";

/** Headers that may hold a secret. */
const SECRET_HEADER = /cookie|auth|location/i;

/**
 * Notes what the account service of the testing environment has answered. The log goes into the reports that users
 * send, so of the members that `isPublic` refuses only the names are noted. It takes the body: give it a copy.
 */
export async function logTestingAnswer(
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
