/**
 * The fields that may be passed to a mail program. Some programs also accept "attach", which names a file of the user.
 */
const MAIL_FIELDS: ReadonlySet<string> = new Set(["to", "cc", "bcc", "subject", "body"]);

/**
 * Returns the address that is opened in the user's programs for a link, without unsafe parts. `undefined` unless it is
 * a web or mail address.
 */
export function sanitizeExternalLink(address: string): string | undefined {
  if (!URL.canParse(address)) return;
  const { protocol, pathname, search, href } = new URL(address);
  if (protocol === "https:" || protocol === "http:") return href;
  if (protocol !== "mailto:") return;
  const fields = search
    .slice(1)
    .split("&")
    .filter((field) => MAIL_FIELDS.has(/^[^=]*/.exec(field)![0].toLowerCase()));
  return protocol + pathname + (fields.length ? `?${fields.join("&")}` : "");
}
