/** What a mail program may be handed. Some also take "attach", which names a file of the user's. */
const MAIL_FIELDS: ReadonlySet<string> = new Set(["to", "cc", "bcc", "subject", "body"]);

/**
 * What is left of a link's address for the user's own programs, or nothing where it leads neither to the web nor to a
 * mail.
 */
export function openableAddress(address: string): string | undefined {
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
