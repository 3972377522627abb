/** Adds "noopener", so that a page in a new tab can't access this one. Without `rel`, browsers do that by default. */
export function addNoopener(target: string | undefined, rel: string | undefined): string | undefined {
  return target === "_blank" && rel && !rel.includes("noopener") ? `${rel} noopener` : rel;
}
