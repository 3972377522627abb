/** Sets parameters in the query of a link. An invalid address is returned unchanged. */
export function setLinkQuery(link: string, keys: Readonly<Record<string, string>>): string {
  return changeLink(link, ({ searchParams }) => {
    for (const [name, value] of Object.entries(keys)) searchParams.set(name, value);
  });
}

/** Adds a prefix to the path of a link. */
export function prefixLinkPath(link: string, prefix: string): string {
  return changeLink(link, (address) => {
    address.pathname = prefix + address.pathname;
  });
}

function changeLink(link: string, change: (address: URL) => void): string {
  if (!URL.canParse(link)) return link;
  const address = new URL(link);
  change(address);
  return address.href;
}
