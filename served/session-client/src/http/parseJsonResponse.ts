import { logger } from "@zorvy/signals";

const PREVIEW_LENGTH = 100;

/**
 * The value in an answer's body, whatever its content type says; `undefined` for an empty body and for one that is no
 * JSON. The log hears of everything unusual.
 */
export async function parseJsonResponse(
  response: Response,
  parse: (text: string) => unknown = JSON.parse,
): Promise<unknown> {
  const text = await response.text();
  if (!text) return undefined;
  const contentType = response.headers.get("content-type") ?? "";
  const isJson = contentType.includes("json");
  const additional = { contentType, preview: previewOf(text) };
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

/** The beginning of a text for the log. Tokens and signatures in it are left out: they open the document to anybody. */
export function previewOf(text: string): string {
  return text
    .slice(0, PREVIEW_LENGTH)
    .trim()
    .replace(/("\w*(?:token|sign)"\s*:\s*")[^"]*/gi, "$1…");
}

/** Proxies and gateways answer with pages of their own, whose title often names the trouble. */
function describeHtml(text: string): Record<string, string> | undefined {
  if (typeof DOMParser === "undefined") return undefined;
  const { head, body, title } = new DOMParser().parseFromString(text, "text/html");
  if (!head?.childElementCount && !body?.childElementCount) return undefined;
  const bodyText = (body.textContent ?? "").replace(/\s+/g, " ").trim();
  return { htmlTitle: title.trim(), htmlBodyPreview: bodyText.slice(0, PREVIEW_LENGTH) };
}
