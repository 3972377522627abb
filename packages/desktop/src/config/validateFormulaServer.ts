import { VError } from "@zorvy/utils";

/** Throws when cells would travel over an open connection. Only a server on this machine may have one. */
export function validateFormulaServer(server: string): void {
  const { protocol, origin, hostname } = URL.canParse(server) ? new URL(server) : new URL("about:blank");
  if (origin === server && (protocol === "https:" || hostname === "127.0.0.1")) return;
  throw new VError("Desktop formula server must be a bare https origin", { additional: { server } });
}
