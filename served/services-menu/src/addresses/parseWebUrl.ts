/**
 * Returns a web address if it can be safely used as a link. Returns `undefined` for other protocols, and for addresses
 * with credentials.
 */
export function parseWebUrl(value: unknown): string | undefined {
  if (typeof value !== "string" || !URL.canParse(value)) return undefined;
  const { protocol, username, password, href } = new URL(value);
  const isWeb = protocol === "https:" || protocol === "http:";
  return isWeb && !username && !password ? href : undefined;
}

/**
 * Returns the address of a picture if it can be safely shown: an https address or a data URL. It must be used in an
 * image element and without a referrer.
 */
export function parsePictureUrl(value: unknown): string | undefined {
  if (typeof value === "string" && /^data:image\//i.test(value)) return value;
  const address = parseWebUrl(value);
  return address?.startsWith("https:") ? address : undefined;
}

/** Returns the value if it is an https origin without a path. */
export function parseHttpsOrigin(value: unknown): string | undefined {
  const address = parseWebUrl(value);
  return address?.startsWith("https:") && new URL(address).origin === value ? (value as string) : undefined;
}

/** Opens a new tab that can't access this web page and doesn't receive its address. */
export function openPage(address: string): void {
  window.open(address, "_blank", "noopener,noreferrer");
}
