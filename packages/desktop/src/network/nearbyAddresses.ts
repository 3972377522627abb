import dns from "node:dns";
import { BlockList, isIP, type LookupFunction } from "node:net";

/** The addresses of this machine and of private networks. */
const nearby = new BlockList();
for (const [network, prefix] of [
  ["0.0.0.0", 8],
  ["10.0.0.0", 8],
  ["100.64.0.0", 10],
  ["127.0.0.0", 8],
  ["169.254.0.0", 16],
  ["172.16.0.0", 12],
  ["192.168.0.0", 16],
] as const) {
  nearby.addSubnet(network, prefix);
}
for (const [network, prefix] of [
  ["::", 127],
  ["fc00::", 7],
  ["fe80::", 10],
] as const) {
  nearby.addSubnet(network, prefix, "ipv6");
}

/** Whether the host of a web address is known to be this machine or in a private network, without looking it up. */
export function isPrivateHost(host: string): boolean {
  const address = host.replace(/^\[(.*)\]$/, "$1");
  const version = isIP(address);
  return version ? nearby.check(address, version === 6 ? "ipv6" : "ipv4") : /(^|\.)localhost\.?$/i.test(host);
}

/** A DNS lookup that fails if the name resolves to this machine or a private network. */
export const lookupPublicAddress: LookupFunction = (hostname, options, callback) =>
  dns.lookup(hostname, options, (error, found, family) => {
    const addresses = Array.isArray(found) ? found.map(({ address }) => address) : [found];
    const refusal = !error && addresses.some(isPrivateHost) ? new Error("The address is nearby") : null;
    callback(error ?? refusal, found, family);
  });
