/** Returns the address of the web page without its query, which may contain a token. */
export function pageAddress(): string {
  return location.origin + location.pathname;
}
