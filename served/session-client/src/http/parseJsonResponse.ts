import { logger } from "@zorvy/signals";

const PREVIEW_LENGTH = 100;

/**
 * Returns the JSON value in the body of a response, whatever its content type is. Returns `undefined` if the body is
 * empty or isn't JSON. Logs unexpected content.
 */
export async function parseJsonResponse(
  response: Response,
  parse: (text: string) => unknown = JSON.parse,
): Promise<unknown> {
  const text = await response.text();
  if (!text) return undefined;
  const contentType = response.headers.get("content-type") ?? "";
  const isJson = contentType.includes("json");
  const additional = { contentType, preview: redactedPreview(text) };
  try {
    const value = parse(text);
    if (!isJson) logger.warn("JSON response with non-JSON content-type", "network", { additional });
    return value;
  } catch (error) {
    if (isJson) logger.error("Error during parsing response json", "network", { additional, error });
    else {
      logger.error("Non-json response detected", "network", { additional: { ...additional, ...describeHtml(text) } });
    }
    return undefined;
  }
}

/**
 * Returns the beginning of a text for the log, without tokens and signatures, which would give anyone access to the
 * document.
 */
export function redactedPreview(text: string): string {
  return text
    .slice(0, PREVIEW_LENGTH)
    .trim()
    .replace(/("\w*(?:token|sign)"\s*:\s*")[^"]*/gi, "$1…");
}

/**
 * Describes an HTML response for the log. Proxies and gateways return such pages, whose title often names the problem.
 */
function describeHtml(text: string): Record<string, string> | undefined {
  if (typeof DOMParser === "undefined") return undefined;
  const { head, body, title } = new DOMParser().parseFromString(text, "text/html");
  if (!head?.childElementCount && !body?.childElementCount) return undefined;
  const bodyText = (body.textContent ?? "").replace(/\s+/g, " ").trim();
  return { htmlTitle: title.trim(), htmlBodyPreview: bodyText.slice(0, PREVIEW_LENGTH) };
}
