import { system } from "@zorvy/desktop-shell";

/** The main process's way to the network. */
export const NetworkSystem = {
  /** Whether the machine has a network. The internet may be out of reach all the same. */
  isOnline(): boolean {
    return system.isOnline();
  },

  /** Asks a server without handing on what earlier answers left behind, and without following it elsewhere. */
  fetch(input: string | URL | Request, init?: RequestInit): Promise<Response> {
    return fetch(input, { credentials: "omit", cache: "no-store", redirect: "manual", ...init });
  },
};
