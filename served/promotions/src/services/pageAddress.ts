/** Returns the page's address as others may know it: what it asks for can hold a token. */
export function pageAddress(): string {
  return location.origin + location.pathname;
}
