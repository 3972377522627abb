const OPENABLE = ["https:", "http:", "mailto:"];

/**
 * Whether an address can be opened: only web and email addresses. Files can contain any others, which could start
 * programs.
 */
export function isOpenable(address: string): boolean {
  return OPENABLE.includes(URL.parse(address)?.protocol ?? "");
}

/** Schemes that run scripts, or refer to the machine of the document's author. */
const BOUND = ["javascript:", "vbscript:", "data:", "blob:", "file:"];

/**
 * Whether a copied link keeps its address in another document. That includes addresses for other programs, such as
 * legal databases, which this application doesn't open itself. A single letter is a drive, not a scheme.
 */
export function isCopyable(address: string): boolean {
  const { protocol = "" } = URL.parse(address) ?? {};
  return protocol.length > 2 && !BOUND.includes(protocol);
}

/** Returns the address of a link in HTML, or `undefined` for a script, a file or an anchor on the same page. */
export function readHref(link: Element): string | undefined {
  const href = link.getAttribute("href")?.trim() ?? "";
  return isOpenable(href) ? new URL(href).href : undefined;
}

/**
 * Completes a typed address such as "example.com" or "name@example.com". Returns `undefined` for an address that links
 * can't have.
 */
export function readAddress(typed: string): string | undefined {
  const text = typed.trim();
  if (/\p{Cc}/u.test(text)) return undefined;
  const isMail = /^[^\s@:/]+@[^\s@/]+\.[^\s@/]+$/.test(text);
  const isSite = /^(localhost|[^\s@:/\\.]+(\.[^\s@:/\\.]+)+)(:\d+)?([/?#]|$)/.test(text);
  const address = isMail ? `mailto:${text}` : isSite ? `https://${text}` : text;
  return isOpenable(address) && !/^mailto:$/i.test(address) ? address : undefined;
}
