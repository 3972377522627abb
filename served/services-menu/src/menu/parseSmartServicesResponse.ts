/*
 * Checks a server's reply about a user before the menu relies on it. The payload is taken from the
 * reply's `data`, then each service passes through `checkService`. The first failed assertion
 * rejects the whole reply, so one bad entry discards the complete list.
 */
import { assert, isPlainObject } from "@zorvy/utils";
import type { InitData } from "./InitData.ts";

/** A service in the response of a server. Its colours and icons aren't validated. */
export interface SmartService {
  readonly id: string;
  readonly href: string;
  readonly icon: string;
  readonly dropdownIcon: string;
  /** By language. */
  readonly title: Readonly<Record<string, string>>;
  readonly selectedBg?: unknown;
  readonly selectedColor?: unknown;
}

export interface SmartServicesData extends InitData {
  readonly services?: readonly SmartService[];
}

/** Returns the server's data about a user. Throws if the list of services is malformed. */
export function parseSmartServicesResponse(reply: unknown): SmartServicesData {
  const data = isPlainObject(reply) && reply.data;
  assert(isPlainObject(data), "Invalid smart services response");
  // A missing list passes as empty, but the original `data` is returned, so `services` then stays
  // undefined for the caller.
  const { services = [] } = data;
  assert(Array.isArray(services), "Invalid smart services list");
  services.forEach(checkService);
  return data;
}

function checkService(service: unknown): void {
  assert(isPlainObject(service), "Invalid smart service");
  const { id, href, target, icon, dropdownIcon, title } = service;
  assert(typeof id === "string" && typeof href === "string", "Invalid smart service link");
  // For a relative or malformed address, `new URL` throws its own error before the assertion runs.
  const { protocol, username, password } = new URL(href);
  assert(protocol === "https:" && !username && !password, "Invalid smart service URL");
  const isPresentable = [target, icon, dropdownIcon].every((value) => typeof value === "string");
  assert(isPresentable, "Invalid smart service presentation");
  const titles = isPlainObject(title) ? Object.values(title) : [];
  // One title must be non-empty, as the menu falls back to whichever exists: `{ ru: "", en: "Mail"
  // }` passes, `{ en: "Mail", de: 5 }` doesn't.
  assert(titles.some(Boolean) && titles.every((text) => typeof text === "string"), "Invalid smart service title");
}
