/**
 * Keeps a page that a link opens in a new window from this one. Browsers do that themselves where no relation is given.
 */
export function noopener(target: string | undefined, rel: string | undefined): string | undefined {
  return target === "_blank" && rel && !rel.includes("noopener") ? `${rel} noopener` : rel;
}
