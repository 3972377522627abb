/** Returns an address from outside if it may be shown as a link: to a page of the web, without a user's name in it. */
export function webAddress(value: unknown): string | undefined {
  if (typeof value !== "string" || !URL.canParse(value)) return undefined;
  const { protocol, username, password, href } = new URL(value);
  const isWeb = protocol === "https:" || protocol === "http:";
  return isWeb && !username && !password ? href : undefined;
}

/**
 * Returns the address of a picture if it may be shown: one on the web, or one that holds the picture itself. It has to
 * be shown as an image, and without a referrer.
 */
export function pictureAddress(value: unknown): string | undefined {
  if (typeof value === "string" && /^data:image\//i.test(value)) return value;
  const address = webAddress(value);
  return address?.startsWith("https:") ? address : undefined;
}

/** Returns an address that is nothing but the origin of a safe server. */
export function httpsOrigin(value: unknown): string | undefined {
  const address = webAddress(value);
  return address?.startsWith("https:") && new URL(address).origin === value ? (value as string) : undefined;
}

/** Opens a page that learns nothing of this one, and can't reach it. */
export function openPage(address: string): void {
  window.open(address, "_blank", "noopener,noreferrer");
}
