const OPENABLE = ["https:", "http:", "mailto:"];

/** Whether an address is one of the web or of mail. A file may name any other, and would start programs with it. */
export function isOpenable(address: string): boolean {
  return OPENABLE.includes(URL.parse(address)?.protocol ?? "");
}

/** Scripts, and what is only on the machine of whoever wrote a document. */
const BOUND = ["javascript:", "vbscript:", "data:", "blob:", "file:"];

/**
 * Whether a copy of a link may keep its address in another document. That is so for other programs' own addresses too,
 * like those of law collections, which nobody here opens. The letter of a drive is no scheme.
 */
export function isCopyable(address: string): boolean {
  const { protocol = "" } = URL.parse(address) ?? {};
  return protocol.length > 2 && !BOUND.includes(protocol);
}

/** The address that a link in a page leads to. Nothing for one to a script, to a file or to a place in that page. */
export function readHref(link: Element): string | undefined {
  const href = link.getAttribute("href")?.trim() ?? "";
  return isOpenable(href) ? new URL(href).href : undefined;
}

/** The address that a user means by "example.com" or "name@example.com". Nothing for what no link may lead to. */
export function readAddress(typed: string): string | undefined {
  const text = typed.trim();
  if (/\p{Cc}/u.test(text)) return undefined;
  const isMail = /^[^\s@:/]+@[^\s@/]+\.[^\s@/]+$/.test(text);
  const isSite = /^(localhost|[^\s@:/\\.]+(\.[^\s@:/\\.]+)+)(:\d+)?([/?#]|$)/.test(text);
  const address = isMail ? `mailto:${text}` : isSite ? `https://${text}` : text;
  return isOpenable(address) && !/^mailto:$/i.test(address) ? address : undefined;
}
