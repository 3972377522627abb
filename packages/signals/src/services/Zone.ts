import { AtomSet } from "../collections/AtomSet.ts";
import { createContextStore } from "../scopes/contextStore.ts";
import type { ServiceHandler } from "./ServiceHandler.ts";
import type { ServiceState } from "./ServiceState.ts";

/** A separate set of service instances. Code uses the root zone unless it is run in another one. */
export class Zone {
  /** The class, configuration and instance of each service that was used in this zone. */
  readonly states = new Map<ServiceHandler, ServiceState>();
  /** The services that have an instance in this zone, in the order of their creation. */
  readonly services = new AtomSet<ServiceHandler>();
}

export const rootZone = new Zone();

/** The zone whose services the running code uses. */
export const zoneScope = createContextStore(rootZone);
