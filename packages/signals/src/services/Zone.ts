import { AtomSet } from "../collections/AtomSet.ts";
import { createContextStore } from "../scopes/contextStore.ts";
import type { ServiceHandler } from "./ServiceHandler.ts";
import type { ServiceState } from "./ServiceState.ts";

/** A world of service instances of its own. Code uses those of the root zone unless another zone runs it. */
export class Zone {
  /** Class, configuration and instance of each service that was touched here. */
  readonly states = new Map<ServiceHandler, ServiceState>();
  /** The services that have an instance here, in the order in which they got it. */
  readonly services = new AtomSet<ServiceHandler>();
}

export const rootZone = new Zone();

/** The zone whose services the running code uses. */
export const zoneScope = createContextStore(rootZone);
